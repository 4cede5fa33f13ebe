#include "game/render/gfx.h"

#include "game/core/globals.h"
#include "game/render/camera.h"

namespace tavrin {
namespace {

constexpr title::Global<RefPtr<Camera>> kActiveCamera{0x82703AB4};

MatrixStacks* Matrices() { return &GetCurrentRenderContext()->matrices; }

void GfxLoadCameraMatrices(Camera* camera) {
  GfxLoadMatrix(MatrixStack::kProjection, &camera->projection);
  GfxLoadMatrix(MatrixStack::kModelView, &camera->view);
}

}  // namespace

RenderContext* GetCurrentRenderContext() { return *kCurrentRenderContext; }

void GfxPushMatrix(MatrixStack stack) { MatrixStackPush(Matrices(), stack); }
void GfxPopMatrix(MatrixStack stack) { MatrixStackPop(Matrices(), stack); }
void GfxLoadMatrix(MatrixStack stack, const Matrix* matrix) {
  MatrixStackLoad(Matrices(), stack, matrix);
}
void GfxMultMatrix(MatrixStack stack, const Matrix* matrix) {
  MatrixStackMultiply(Matrices(), stack, matrix);
}
void GfxTranslate(MatrixStack stack, float x, float y, float z) {
  MatrixStackTranslate(Matrices(), stack, x, y, z);
}
void GfxScale(MatrixStack stack, float x, float y, float z) {
  MatrixStackScale(Matrices(), stack, x, y, z);
}
void GfxScaleUniform(MatrixStack stack, float scale) {
  MatrixStackScaleUniform(Matrices(), stack, scale);
}
Matrix* GfxGetModelViewTop() { return MatrixStackTop1(Matrices()); }
const Matrix* GfxUpdateMatrices() { return MatrixStacksGetCombined(Matrices()); }

void GfxSubmitToCurrent(RefCountedObject* owner, MeshPart* part, uint32_t section,
                        RenderResource* effect, Material* material, int32_t layer, bool tag) {
  if (RenderContext* const context = GetCurrentRenderContext())
    RenderContextSubmitDrawRecord(context, owner, part, section, effect, material, layer, tag);
}

void GfxSetStateFlagA(bool half_pixel) { GetCurrentRenderContext()->half_pixel = half_pixel; }
void GfxSetStateFlagB(bool depth_write) { GetCurrentRenderContext()->depth_write = depth_write; }
void GfxSetStateFlagC(bool depth_test) { GetCurrentRenderContext()->depth_test = depth_test; }
void GfxSetStateFlagD(bool effect_flag) { GetCurrentRenderContext()->effect_flag = effect_flag; }
void GfxSetStateFlagE(bool spins) { GetCurrentRenderContext()->spins = spins; }
bool GfxGetStateFlagB() { return GetCurrentRenderContext()->depth_write; }
bool GfxGetStateFlagC() { return GetCurrentRenderContext()->depth_test; }
void GfxSetModeWord(BlendMode blend) { GetCurrentRenderContext()->blend = blend; }
void GfxSetFlagAndColor(bool has_colour, const Colour* colour) {
  RenderContextSetFlagAndColor(GetCurrentRenderContext(), has_colour, colour);
}
void GfxSetStateVectorB(const Colour* factor) {
  GetCurrentRenderContext()->colour_factor = *factor;
}
void GfxSetStateVectorC(const Colour* factor) {
  GetCurrentRenderContext()->vector_factor = *factor;
}
void GfxSetStateVectorPair(const Vector4* a, const Vector4* b, float scalar) {
  RenderContextSetParamVectors(GetCurrentRenderContext(), a, b, scalar);
}
void GfxSetStateBlock(const PathSegment* path) { GetCurrentRenderContext()->path = *path; }
void GfxSetStateFloat(float scalar) { GetCurrentRenderContext()->scalar_b = scalar; }
void GfxSetStateTriple(void* argument, DrawRecord::Callback callback, uint32_t value) {
  RenderContextSetDrawCallback(GetCurrentRenderContext(), argument, callback, value);
}
void GfxClearStateTriple() { RenderContextClearDrawCallback(GetCurrentRenderContext()); }

Camera* GetActiveCamera() { return kActiveCamera->get(); }
void SetActiveCamera(Camera* camera) {
  *kActiveCamera = camera;
  if (*kActiveCamera) GfxLoadCameraMatrices(camera);
}

RELEASE_AT_END(ResetGlobal(kActiveCamera));
GUEST_FUNCTION(0x821F5A48, GetCurrentRenderContext);
GUEST_FUNCTION(0x821F5A58, GfxPushMatrix);
GUEST_FUNCTION(0x821F5A70, GfxPopMatrix);
GUEST_FUNCTION(0x821F5A88, GfxLoadMatrix);
GUEST_FUNCTION(0x821F5AA0, GfxMultMatrix);
GUEST_FUNCTION(0x821F5AB8, GfxTranslate);
GUEST_FUNCTION(0x821F5AD0, GfxScale);
GUEST_FUNCTION(0x821F5AE8, GfxScaleUniform);
GUEST_FUNCTION(0x821F5B00, GfxGetModelViewTop);
GUEST_FUNCTION(0x821F5B10, GfxUpdateMatrices);
GUEST_FUNCTION(0x821F5B20, GfxSubmitToCurrent);
GUEST_FUNCTION(0x821F5B58, GfxSetStateFlagA);
GUEST_FUNCTION(0x821F5B68, GfxSetStateFlagB);
GUEST_FUNCTION(0x821F5B78, GfxSetStateFlagC);
GUEST_FUNCTION(0x821F5B88, GfxSetFlagAndColor);
GUEST_FUNCTION(0x821F5BA0, GfxSetStateFlagD);
GUEST_FUNCTION(0x821F5BB0, GfxSetStateFlagE);
GUEST_FUNCTION(0x821F5BC0, GfxSetStateVectorB);
GUEST_FUNCTION(0x821F5BD0, GfxSetStateVectorC);
GUEST_FUNCTION(0x821F5BE0, GfxSetModeWord);
GUEST_FUNCTION(0x821F5BF0, GfxSetStateTriple);
GUEST_FUNCTION(0x821F5C08, GfxClearStateTriple);
GUEST_FUNCTION(0x821F5C18, GfxSetStateVectorPair);
GUEST_FUNCTION(0x821F5C30, GfxSetStateBlock);
GUEST_FUNCTION(0x821F5C40, GfxSetStateFloat);
GUEST_FUNCTION(0x821F5C60, GfxGetStateFlagB);
GUEST_FUNCTION(0x821F5C70, GfxGetStateFlagC);
GUEST_FUNCTION(0x821F5CD8, GetActiveCamera);
GUEST_FUNCTION(0x821F6530, SetActiveCamera);
GUEST_FUNCTION(0x821FFEC8, GfxLoadCameraMatrices);

}  // namespace tavrin
