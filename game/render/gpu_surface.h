#pragma once

#include "game/render/texture.h"

namespace tavrin {

// A texture in graphics memory: of a file, or made to draw into. Found by the name of its file:
// GetOrLoadResource<GpuSurface>(path, load_now).
struct GpuSurface : Extends<GpuSurface, Texture> {
  static constexpr int32_t kKind = 2;
  static constexpr uint32_t kColour = 0x18280186;  // 32 bits with alpha

  GpuSurface();
  GpuSurface(uint32_t width, uint32_t height, uint32_t levels, uint32_t usage, uint32_t format,
             uint32_t pool);
  ~GpuSurface();

  Be<bool> unused_88;
  Be<uint32_t> width, height, levels;
  Be<uint32_t> format = kColour;  // +104
  Be<uint32_t> usage, pool;
  Ptr<console::TextureHeader> texture;  // +116
  Be<uint32_t> size;                    // in bytes
  Ptr<void> memory;                     // +124
  Be<bool> of_device;                   // the texture has no memory of ours
};
GUEST_SIZE(GpuSurface, 132);
GUEST_OFFSET(GpuSurface, format, 104);
GUEST_OFFSET(GpuSurface, texture, 116);

}  // namespace tavrin
