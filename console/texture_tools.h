#pragma once

#include "console/gpu_resource.h"

// The console's graphics tools: headers and memory of textures and buffers, and picture files. They
// work before there is a device, on any thread.
namespace console {

// Writes the header of a texture whose memory isn't known yet, and returns how many bytes it needs.
// A mip offset of ~0 puts the smaller levels right behind the base level.
uint32_t FillTextureHeader(uint32_t width, uint32_t height, uint32_t levels, uint32_t usage,
                           uint32_t format, uint32_t pool, uint32_t base_offset,
                           uint32_t mip_offset, uint32_t pitch, TextureHeader* header,
                           guest::Be<uint32_t>* base_size, guest::Be<uint32_t>* mip_size);
void SetVertexBufferHeader(uint32_t size, uint32_t usage, uint32_t pool, uint32_t offset,
                           BufferHeader* header);
void SetIndexBufferHeader(uint32_t size, uint32_t usage, uint32_t format, uint32_t pool,
                          uint32_t offset, BufferHeader* header);

struct LevelDescription {
  guest::Be<uint32_t> format, width, height, unused_12, unused_16;
  guest::Be<uint32_t> row_pitch;  // +20: in bytes
};
void GetTextureLevelDescription(const TextureHeader* texture, uint32_t level,
                                LevelDescription* description);
// From the start of the smaller levels.
uint32_t GetMipLevelOffset(const TextureHeader* texture, uint32_t array_index, uint32_t level);

// Brings rows of texels into the byte order of the format; in place, when both are the same. Width
// and height are in texels, and a block that they cut counts as a whole one.
void EndianSwapSurface(void* to, uint32_t to_pitch, const void* from, uint32_t from_pitch,
                       uint32_t width, uint32_t height, uint32_t format);
// Copies rows of texels to where a level of a tiled texture lies. Width and height are those of the
// base level.
void TileTextureLevel(uint32_t width, uint32_t height, uint32_t level, uint32_t texel_format,
                      uint32_t flags, void* to, const void* point, const void* from,
                      uint32_t row_pitch, const void* rectangle);

// Both return 0 for a picture file that can be read.
uint32_t GetImageInfoFromMemory(const void* data, uint32_t size, guest::Be<uint32_t>* width,
                                guest::Be<uint32_t>* height, guest::Be<uint32_t>* format);
uint32_t LoadImageIntoMemory(void* to, uint32_t row_pitch, uint32_t width, uint32_t height,
                             uint32_t format, uint32_t flags, const void* data, uint32_t size);

}  // namespace console
