#include "game/render/graphics_defaults.h"

#include "game/core/globals.h"
#include "game/engine/resource_cache.h"
#include "game/render/device.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_resource.h"

namespace tavrin {
namespace {

constexpr title::Global<RefPtr<GpuSurface>> kTexture{0x82709BA4};
constexpr title::Global<RefPtr<Material>> kMaterial{0x82709B9C};
constexpr title::Global<RefPtr<RenderResource>> kEffect{0x82709BA0};
constexpr title::Global<Vector4> kVector{0x826A2638};
constexpr title::Global<Ptr<console::VertexLayout>> kVertexLayout{0x82709B98};
constexpr title::Text kTextureName{0x8202EFD4}, kMaterialName{0x8202EFBC}, kEffectName{0x8202EF90};

// Position, normal, texture coordinate and colour: the vertices of most models.
void CreateStandardLayout() {
  constexpr uint32_t kFloat2 = 0x002C23A5, kFloat3 = 0x002A23B9, kFloat4 = 0x001A23A6;
  constexpr uint8_t kPosition = 0, kNormal = 3, kTextureCoordinate = 5, kColour = 10;
  const console::VertexElement elements[] = {
      {0, 0, kFloat3, 0, kPosition, 0, 0},
      {0, 12, kFloat3, 0, kNormal, 0, 0},
      {0, 24, kFloat2, 0, kTextureCoordinate, 0, 0},
      {0, 32, kFloat4, 0, kColour, 0, 0},
      {0xFF, 0, 0xFFFF'FFFF, 0, 0, 0, 0},
  };
  DeviceCreateVertexDeclaration(elements, kVertexLayout);
}

void ReleaseStandardLayout() {
  if (*kVertexLayout) console::ReleaseGpuResource(*kVertexLayout);
  *kVertexLayout = nullptr;
}

}  // namespace

void CreateGraphicsDefaults() {
  *kTexture = GetOrLoadResource<GpuSurface>(kTextureName);
  *kMaterial = GetOrCreateResource<Material>(kMaterialName);
  *kEffect = GetOrLoadResource<RenderResource>(kEffectName);
  *kVector = {1, 1, 1, 1};
  if (!*kVertexLayout) CreateStandardLayout();
}

RELEASE_AT_END(ResetGlobal(kTexture));
RELEASE_AT_END(ResetGlobal(kMaterial));
RELEASE_AT_END(ResetGlobal(kEffect));
RELEASE_AT_END(ReleaseStandardLayout());
GUEST_FUNCTION(0x8220E188, CreateGraphicsDefaults);

}  // namespace tavrin
