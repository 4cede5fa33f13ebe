#pragma once

#include "guest/heap.h"
#include "guest/scalar.h"

namespace console {

// Textures, buffers and the like. The game makes the headers of its own through the functions
// below, and frees them without telling anybody; those of the library are counted.
struct GpuResource : guest::HeapObject {
  enum Kind : uint32_t { kTexture = 1, kVertexBuffer, kIndexBuffer, kSurface, kVertexLayout };

  guest::Be<Kind> kind;
  guest::Atomic<int32_t> references;  // +4
};

struct TextureHeader : GpuResource {
  guest::Be<guest::Address> base, mips;  // where the texels lie
  guest::Be<uint32_t> width, height, levels, format;
  guest::Be<uint32_t> unused_32[5];
};
GUEST_SIZE(TextureHeader, 52);

struct BufferHeader : GpuResource {
  guest::Be<guest::Address> data;
  guest::Be<uint32_t> size;  // in bytes
  guest::Be<uint32_t> format;
  // The frame for which the drawing thread has made a copy, and where that is.
  guest::Atomic<uint32_t> copied_frame;
  guest::Be<uint32_t> copy_block, copy_offset;
};
GUEST_SIZE(BufferHeader, 32);

// Points the header at its memory: adds the address to the offsets that it was made with.
void RebaseResourceMemory(GpuResource* header, void* memory);

}  // namespace console
