#include "game/render/camera.h"
#include "game/render/device.h"
#include "game/render/display_settings.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/mesh_part.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void SetWrapperDevice(console::Device*) { UNBUILT(); }
[[gnu::weak]] console::Device* GetWrapperDevice() { return UNBUILT(); }
[[gnu::weak]] int32_t DeviceRelease() { return UNBUILT(); }
[[gnu::weak]] uint32_t DeviceCreateTexture(uint32_t, uint32_t, uint32_t, uint32_t, uint32_t,
                                           uint32_t, guest::Ptr<console::TextureHeader>*) {
  return UNBUILT();
}
[[gnu::weak]] uint32_t DeviceCreateRenderSurface(uint32_t, uint32_t, uint32_t, uint32_t, uint32_t,
                                                 uint32_t, guest::Ptr<console::Surface>*,
                                                 const void*) {
  return UNBUILT();
}
[[gnu::weak]] uint32_t DeviceCreateVertexDeclaration(const console::VertexElement*,
                                                     guest::Ptr<console::VertexLayout>*) {
  return UNBUILT();
}
[[gnu::weak]] uint32_t DeviceSetRenderTarget(uint32_t, console::Surface*) { return UNBUILT(); }
[[gnu::weak]] uint32_t DeviceSetDepthStencil(console::Surface*) { return UNBUILT(); }
[[gnu::weak]] uint32_t DeviceClear(uint32_t, const console::Rectangle*, uint32_t, uint32_t, float,
                                   uint32_t) {
  return UNBUILT();
}
[[gnu::weak]] uint32_t DeviceSetRenderState(uint32_t, uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t DeviceResolve(uint32_t, const console::Rectangle*,
                                     const console::TextureHeader*, const console::Point*, uint32_t,
                                     uint32_t, const void*, float, uint32_t, const void*) {
  return UNBUILT();
}
[[gnu::weak]] uint32_t DeviceBeginTiledPass(uint32_t, uint32_t, const console::Rectangle*,
                                            const void*, float, uint32_t) {
  return UNBUILT();
}
[[gnu::weak]] uint32_t DeviceEndTiledPass(uint32_t, const console::Rectangle*,
                                          const console::TextureHeader*, const void*, float,
                                          uint32_t, uint32_t) {
  return UNBUILT();
}
[[gnu::weak]] uint32_t DeviceEmitStatePacket(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t DeviceSetShaderRegisterSplit(uint32_t, uint32_t, uint32_t) {
  return UNBUILT();
}
[[gnu::weak]] uint32_t DeviceEndFrameKick() { return UNBUILT(); }
[[gnu::weak]] uint32_t DevicePresent(const console::TextureHeader*, uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t DeviceSetDisplayOption(uint32_t) { return UNBUILT(); }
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
