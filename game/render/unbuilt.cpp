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
[[gnu::weak]] DisplaySettings* GetDisplaySettings() { return UNBUILT(); }
[[gnu::weak]] void LoadDisplaySettingsFile(const char*) { UNBUILT(); }
[[gnu::weak]] DrawRecord* AcquireDrawRecord() { return UNBUILT(); }
[[gnu::weak]] void RecycleDrawRecords(Vector<Ptr<DrawRecord>>*) { UNBUILT(); }
[[gnu::weak]] void GfxBeginFrame() { UNBUILT(); }
[[gnu::weak]] void GfxEndFrame() { UNBUILT(); }
[[gnu::weak]] bool IsRendererFinishingLoads() { return UNBUILT(); }
[[gnu::weak]] void RegisterRenderContext(RenderContext*) { UNBUILT(); }
[[gnu::weak]] void LockRenderContextList() { UNBUILT(); }
[[gnu::weak]] void UnlockRenderContextList() { UNBUILT(); }
[[gnu::weak]] int32_t GetDrawBufferWriteIndex() { return UNBUILT(); }
[[gnu::weak]] int32_t GetDrawBufferReadIndex() { return UNBUILT(); }
[[gnu::weak]] Camera* GetRenderPassCamera() { return UNBUILT(); }
[[gnu::weak]] MatrixStacks* GetFrameMatrixStacks() { return UNBUILT(); }
[[gnu::weak]] void SetGraphicsDevice(console::Device*, console::TextureHeader*) { UNBUILT(); }
[[gnu::weak]] console::Device* GetGraphicsDevice() { return UNBUILT(); }
[[gnu::weak]] RenderContext* GetCurrentRenderContext() { return UNBUILT(); }
[[gnu::weak]] void GfxPushMatrix(MatrixStack) { UNBUILT(); }
[[gnu::weak]] void GfxPopMatrix(MatrixStack) { UNBUILT(); }
[[gnu::weak]] void GfxLoadMatrix(MatrixStack, const Matrix*) { UNBUILT(); }
[[gnu::weak]] void GfxMultMatrix(MatrixStack, const Matrix*) { UNBUILT(); }
[[gnu::weak]] void GfxTranslate(MatrixStack, float, float, float) { UNBUILT(); }
[[gnu::weak]] void GfxScale(MatrixStack, float, float, float) { UNBUILT(); }
[[gnu::weak]] void GfxScaleUniform(MatrixStack, float) { UNBUILT(); }
[[gnu::weak]] Matrix* GfxGetModelViewTop() { return UNBUILT(); }
[[gnu::weak]] const Matrix* GfxUpdateMatrices() { return UNBUILT(); }
[[gnu::weak]] void GfxSubmitToCurrent(RefCountedObject*, MeshPart*, uint32_t, RenderResource*,
                                      Material*, int32_t, bool) {
  UNBUILT();
}
[[gnu::weak]] void GfxSetStateFlagA(bool) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateFlagB(bool) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateFlagC(bool) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateFlagD(bool) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateFlagE(bool) { UNBUILT(); }
[[gnu::weak]] bool GfxGetStateFlagB() { return UNBUILT(); }
[[gnu::weak]] bool GfxGetStateFlagC() { return UNBUILT(); }
[[gnu::weak]] void GfxSetModeWord(BlendMode) { UNBUILT(); }
[[gnu::weak]] void GfxSetFlagAndColor(bool, const Colour*) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateVectorB(const Colour*) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateVectorC(const Colour*) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateVectorPair(const Vector4*, const Vector4*, float) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateBlock(const PathSegment*) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateFloat(float) { UNBUILT(); }
[[gnu::weak]] void GfxSetStateTriple(void*, DrawRecord::Callback, uint32_t) { UNBUILT(); }
[[gnu::weak]] void GfxClearStateTriple() { UNBUILT(); }
[[gnu::weak]] Camera* GetActiveCamera() { return UNBUILT(); }
[[gnu::weak]] void SetActiveCamera(Camera*) { UNBUILT(); }
[[gnu::weak]] void RenderContextAddDrawable(RenderContext*, Drawable*) { UNBUILT(); }
[[gnu::weak]] void RenderContextClearDrawables(RenderContext*) { UNBUILT(); }
[[gnu::weak]] void RenderContextBindNamedObject(RenderContext*, const char*) { UNBUILT(); }
[[gnu::weak]] void RenderContextSetDrawCallback(RenderContext*, void*, DrawRecord::Callback,
                                                uint32_t) {
  UNBUILT();
}
[[gnu::weak]] void RenderContextClearDrawCallback(RenderContext*) { UNBUILT(); }
[[gnu::weak]] void RenderContextSubmitDrawRecord(RenderContext*, RefCountedObject*, MeshPart*,
                                                 uint32_t, RenderResource*, Material*, int32_t,
                                                 bool) {
  UNBUILT();
}
[[gnu::weak]] int32_t RenderContextCountPrimitives(RenderContext*) { return UNBUILT(); }
[[gnu::weak]] void RenderContextRenderPass(RenderContext*, MatrixStacks*) { UNBUILT(); }

[[gnu::weak]] GpuSurface::GpuSurface() { UNBUILT(); }
[[gnu::weak]] GpuSurface::GpuSurface(uint32_t, uint32_t, uint32_t, uint32_t, uint32_t, uint32_t) {
  UNBUILT();
}
[[gnu::weak]] GpuSurface::~GpuSurface() { UNBUILT(); }
[[gnu::weak]] Material::Material() { UNBUILT(); }
[[gnu::weak]] RenderResource::RenderResource() { UNBUILT(); }
[[gnu::weak]] RenderResource::~RenderResource() { UNBUILT(); }
[[gnu::weak]] RenderContext::RenderContext() { UNBUILT(); }
[[gnu::weak]] RenderContext::~RenderContext() { UNBUILT(); }
[[gnu::weak]] RenderTargetSet::RenderTargetSet(uint32_t, uint32_t, uint32_t) { UNBUILT(); }
[[gnu::weak]] RenderTargetSet::~RenderTargetSet() { UNBUILT(); }

}  // namespace tavrin
