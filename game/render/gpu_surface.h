#pragma once

#include "game/render/texture.h"

namespace tavrin {

struct Archive;

// A texture in graphics memory: of a file, or made to draw into. Found by the name of its file:
// GetOrLoadResource<GpuSurface>(path, load_now).
struct GpuSurface : Extends<GpuSurface, Texture> {
  static constexpr int32_t kKind = 2;
  static constexpr uint32_t kColour = 0x18280186;  // 32 bits with alpha

  GpuSurface() = default;
  // Makes the texture at once. Its texels are undefined.
  GpuSurface(uint32_t width, uint32_t height, uint32_t levels, uint32_t usage, uint32_t format,
             uint32_t pool);
  ~GpuSurface();

  Be<bool> unused_88;
  Be<uint32_t> width, height, levels;
  Be<uint32_t> format = kColour;  // +104
  Be<uint32_t> usage, pool;
  Atomic<guest::Address> texture;  // +116: the header, once all texels are there (see GetTexture)
  Be<uint32_t> size;               // of the texels in bytes
  Ptr<void> memory;                // +124: the texels
  Be<bool> of_device;              // the texture isn't made of memory of ours, but counted

  // The memory for a texture as the surface's fields describe it, replacing what it had. Returns
  // the header, which the surface doesn't use yet; null when memory is used up.
  console::TextureHeader* MakeTexture();
};
GUEST_SIZE(GpuSurface, 132);

// Whether it has the extension of a texture.
bool IsTextureFile(const char* path);

void GpuSurfaceReleaseMemory(GpuSurface* surface);

// Reads the file that the surface is named after. If that fails, it has no texture and the log says
// why.
void GpuSurfaceLoad(GpuSurface* surface);
// Writes, reads or measures the surface with its texels.
void GpuSurfaceSerialize(GpuSurface* surface, Archive* archive);

}  // namespace tavrin
