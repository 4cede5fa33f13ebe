#include "game/render/gpu_surface.h"

#include "console/d3d.h"
#include "console/debugger.h"
#include "console/memory.h"
#include "console/texture_tools.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/render/device.h"

namespace tavrin {
namespace {

constexpr uint32_t kReadWriteCombined = 0x404;

console::TextureHeader* GpuSurfaceGetTexture(GpuSurface* surface) {
  return static_cast<console::TextureHeader*>(guest::ToHost(surface->texture));
}

void GpuSurfaceAllocate(GpuSurface* surface) {
  surface->texture = guest::ToGuest(surface->MakeTexture());
  if (surface->texture) surface->SetReady(true);
}

void GpuSurfaceCreateDeviceTexture(GpuSurface* surface, uint32_t width, uint32_t height,
                                   uint32_t levels, uint32_t usage, uint32_t format,
                                   uint32_t pool) {
  console::BreakIntoDebugger();  // the game makes all its textures itself
  surface->CompleteUnload();
  surface->unused_88 = false;
  Ptr<console::TextureHeader> texture;
  const uint32_t error = DeviceCreateTexture(width, height, levels, usage, format, pool, &texture);
  surface->texture = texture.address();
  if (error) return;
  surface->width = width;
  surface->height = height;
  surface->levels = levels;
  surface->usage = usage;
  surface->of_device = true;
}

void GpuSurfaceEnsureDeviceTexture(GpuSurface* surface) {
  if (surface->texture || surface->named || !GetWrapperDevice()) return;
  GpuSurfaceCreateDeviceTexture(surface, surface->width, surface->height, surface->levels,
                                surface->usage, surface->format, surface->pool);
}

GpuSurface* GpuSurfaceCtor(void* place, uint32_t width, uint32_t height, uint32_t levels,
                           uint32_t usage, uint32_t format, uint32_t pool) {
  return ::new (place) GpuSurface(width, height, levels, usage, format, pool);
}

int32_t GpuSurfaceGetTypeCode(const GpuSurface*) { return 19; }

}  // namespace

GpuSurface::GpuSurface(uint32_t width, uint32_t height, uint32_t levels, uint32_t usage,
                       uint32_t format, uint32_t pool)
    : width(width), height(height), levels(levels), format(format), usage(usage), pool(pool) {
  GpuSurfaceAllocate(this);
}

GpuSurface::~GpuSurface() { GpuSurfaceReleaseMemory(this); }

console::TextureHeader* GpuSurface::MakeTexture() {
  GpuSurfaceReleaseMemory(this);
  unused_88 = false;
  of_device = false;
  auto* const header =
      static_cast<console::TextureHeader*>(TrackedNew(sizeof(console::TextureHeader)));
  if (!header) return nullptr;
  size = console::FillTextureHeader(width, height, levels, usage, format, pool, 0, ~0u, 0, header,
                                    nullptr, nullptr);
  if (size) memory = console::AllocatePhysicalMemory(size, ~0u, 0, kReadWriteCombined);
  if (!memory) {
    guest::LogError("no memory for a texture of %u x %u", +width, +height);
    TrackedDelete(header);
    return nullptr;
  }
  console::RebaseResourceMemory(header, memory);
  return header;
}

void GpuSurfaceReleaseMemory(GpuSurface* surface) {
  console::TextureHeader* const texture = GpuSurfaceGetTexture(surface);
  surface->texture = 0;
  if (surface->of_device) {
    if (texture) console::ReleaseGpuResource(texture);
    return;
  }
  TrackedDelete(texture);
  if (surface->memory) console::FreePhysicalMemory(surface->memory);
  surface->memory = nullptr;
}

GUEST_ALIAS(0x821FC8D0, GpuSurfaceDefaultCtor, guest::Construct<GpuSurface>);
GUEST_FUNCTION(0x821FD1E8, GpuSurfaceCtor);
GUEST_ALIAS(0x821FD760, GpuSurfaceDelete, guest::Delete<GpuSurface>);
GUEST_ALIAS(0x821FD1D8, GpuSurfaceDeleteThunk, DeleteByName);
GUEST_ALIAS(0x821FD8C8, GpuSurfaceCreate, Create<GpuSurface>);
GUEST_FUNCTION(0x821FD108, GpuSurfaceAllocate);
GUEST_FUNCTION(0x821FC960, GpuSurfaceReleaseMemory);
GUEST_FUNCTION(0x821FC9E0, GpuSurfaceGetTexture);
GUEST_FUNCTION(0x821FC9E8, GpuSurfaceCreateDeviceTexture);
GUEST_FUNCTION(0x821FD2A0, GpuSurfaceEnsureDeviceTexture);
GUEST_ALIAS(0x821FC8B0, GpuSurfaceGetClassRecord, GetClassRecord<0x826A2458>);
GUEST_ALIAS(0x821FC950, GpuSurfaceGetClassRecordB, GetClassRecord<0x826A2464>);
GUEST_FUNCTION(0x821FC8C0, GpuSurfaceGetTypeCode);
GUEST_ALIAS(0x820E33B0, GetOrCreateServiceType2, GetOrLoadResource<GpuSurface>);
GUEST_ALIAS(0x82103A08, FindServiceType2, FindResource<GpuSurface>);
GUEST_TABLE(GpuSurface, 0x8202D448, {kGetClassRecord, Fn<GetClassRecord<0x826A2458>>},
            {kGetKind, Fn<GetKindOf<GpuSurface>>}, {kCompleteUnload, Fn<GpuSurfaceReleaseMemory>},
            {kCompleteLoad, Fn<GpuSurfaceEnsureDeviceTexture>}, {kBeginLoad, Fn<GpuSurfaceLoad>},
            {kSerialize, Fn<GpuSurfaceSerialize>}, {kGetTexture, Fn<GpuSurfaceGetTexture>});

}  // namespace tavrin
