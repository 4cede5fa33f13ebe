/*
 * Makes textures, counts the references to resources and lends out the memory of vertex buffers. A
 * resource's kind decides what is freed along with it when the last reference goes.
 */
#include "console/d3d_device.h"
#include "console/memory.h"
#include "console/texture_cache.h"
#include "console/texture_tools.h"

namespace console {

TextureHeader* CreateTextureResource(uint32_t width, uint32_t height, uint32_t /*depth*/,
                                     uint32_t levels, uint32_t usage, uint32_t format,
                                     uint32_t pool, uint32_t /*type*/) {
  auto* const texture = new TextureHeader;
  if (!texture) return nullptr;
  // The header is filled in before there is memory, with 0 as its base, because this call gives
  // the size to allocate. A size of 0 counts as failure.
  const uint32_t size = FillTextureHeader(width, height, levels, usage, format, pool, 0, ~0u, 0,
                                          texture, nullptr, nullptr);
  void* const memory = size ? AllocatePhysicalMemory(size, ~0u, 0, 0x404) : nullptr;
  if (!memory) {
    delete texture;
    return nullptr;
  }
  // Moves the header's addresses to the memory, now that it is known.
  RebaseResourceMemory(texture, memory);
  return texture;
}

// The lookup is wanted for its effect on the cache, so its result is dropped.
void PrepareTexture(const TextureHeader* texture) { FindTexture(texture); }

void AddRefGpuResource(GpuResource* resource) { ++resource->references; }

void ReleaseGpuResource(GpuResource* resource) {
  if (--resource->references != 0) return;
  // The casts rely on kind being right. Other kinds own nothing that needs freeing here besides
  // the object itself.
  if (resource->kind == GpuResource::kTexture)
    FreePhysicalMemory(guest::ToHost(static_cast<TextureHeader*>(resource)->base));
  else if (resource->kind == GpuResource::kSurface)
    kiv::gpu::ReleaseTarget(static_cast<TargetSurface*>(resource)->target);
  guest::Free(resource);
}

void* LockVertexBuffer(BufferHeader* buffer, uint32_t offset, uint32_t /*size*/,
                       uint32_t /*flags*/) {
  return buffer->data ? guest::ToHost(buffer->data + offset) : nullptr;
}

// Makes Copy take the contents anew at the next draw, even if it has a copy from this frame.
// Relies on no frame having the number 0.
void UnlockVertexBuffer(BufferHeader* buffer) { buffer->copied_frame = 0; }

GUEST_FUNCTION(0x82175570, ReleaseGpuResource);
GUEST_FUNCTION(0x821754F8, AddRefGpuResource);
GUEST_FUNCTION(0x82175708, LockVertexBuffer);
GUEST_FUNCTION(0x82175758, UnlockVertexBuffer);

}  // namespace console
