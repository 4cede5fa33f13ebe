#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/mesh_part.h"
#include "game/render/render_resource.h"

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

}  // namespace tavrin
