#include "game/render/camera.h"
#include "game/render/device.h"
#include "game/render/display_settings.h"
#include "game/render/effect_binding.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/mesh_part.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"
#include "game/render/resource_classes.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void DrawMeshSection(MeshPart*, uint32_t) { UNBUILT(); }
[[gnu::weak]] uint32_t DefPartSectionPrimitiveCount(const MeshPart*, uint32_t) { return UNBUILT(); }
[[gnu::weak]] void RenderResourceApply(RenderResource*, Material*) { UNBUILT(); }
[[gnu::weak]] void RenderResourceSetColor(RenderResource*, const Colour*) { UNBUILT(); }

[[gnu::weak]] GpuSurface::GpuSurface() { UNBUILT(); }
[[gnu::weak]] GpuSurface::GpuSurface(uint32_t, uint32_t, uint32_t, uint32_t, uint32_t, uint32_t) {
  UNBUILT();
}
[[gnu::weak]] GpuSurface::~GpuSurface() { UNBUILT(); }
[[gnu::weak]] Material::Material() { UNBUILT(); }
[[gnu::weak]] RenderResource::RenderResource() { UNBUILT(); }
[[gnu::weak]] RenderResource::~RenderResource() { UNBUILT(); }
[[gnu::weak]] Camera::Camera() { UNBUILT(); }
[[gnu::weak]] MatrixStacks::MatrixStacks() { UNBUILT(); }
[[gnu::weak]] RenderContext::RenderContext() { UNBUILT(); }
[[gnu::weak]] RenderContext::~RenderContext() { UNBUILT(); }
[[gnu::weak]] RenderTargetSet::RenderTargetSet(uint32_t, uint32_t, uint32_t) { UNBUILT(); }
[[gnu::weak]] RenderTargetSet::~RenderTargetSet() { UNBUILT(); }
[[gnu::weak]] void SetRendererTime(float) { UNBUILT(); }
[[gnu::weak]] void SetRendererSettingValue(float) { UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateRenderObject() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateFont() { return UNBUILT(); }

}  // namespace tavrin
