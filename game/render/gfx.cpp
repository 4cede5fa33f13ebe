#include "game/render/gfx.h"

#include "game/core/globals.h"
#include "game/render/camera.h"

namespace tavrin {
namespace {

constexpr title::Global<RefPtr<Camera>> kActiveCamera{0x82703AB4};

MatrixStacks* Matrices() { return &GetCurrentRenderContext()->matrices; }

void GfxLoadMatrix(MatrixStack stack, const Matrix& matrix) { Matrices()->Load(stack, matrix); }
void GfxLoadCameraMatrices(Camera* camera) {
  GfxLoadMatrix(MatrixStack::kProjection, camera->projection);
  GfxLoadMatrix(MatrixStack::kModelView, camera->view);
}

void GfxSetFlagAndColor(bool has_colour, const Colour& colour) {
  GetCurrentRenderContext()->ReplaceColour(has_colour, colour);
}
void GfxSetSpins(bool spins) { GetCurrentRenderContext()->spins = spins; }

}  // namespace

RenderContext* GetCurrentRenderContext() { return *kCurrentRenderContext; }

void GfxPushMatrix(MatrixStack stack) { Matrices()->Push(stack); }
void GfxPopMatrix(MatrixStack stack) { Matrices()->Pop(stack); }
void GfxMultMatrix(MatrixStack stack, const Matrix& matrix) { Matrices()->Multiply(stack, matrix); }
void GfxTranslate(MatrixStack stack, float x, float y, float z) {
  Matrices()->Translate(stack, x, y, z);
}
void GfxScale(MatrixStack stack, float x, float y, float z) { Matrices()->Scale(stack, x, y, z); }
void GfxScaleUniform(MatrixStack stack, float scale) { Matrices()->ScaleUniform(stack, scale); }
const Matrix& GfxGetModelViewTop() { return *Matrices()->ModelViewTop(); }
const Matrix& GfxUpdateMatrices() { return Matrices()->GetCombined(); }

void GfxSubmitToCurrent(RefCountedObject* owner, MeshPart* part, uint32_t section,
                        RenderResource* effect, Material* material, int32_t layer, bool tag) {
  if (RenderContext* const context = GetCurrentRenderContext())
    context->SubmitDrawRecord(owner, part, section, effect, material, layer, tag);
}

void GfxSetHalfPixel(bool half_pixel) { GetCurrentRenderContext()->half_pixel = half_pixel; }
void GfxSetDepthWrite(bool depth_write) { GetCurrentRenderContext()->depth_write = depth_write; }
void GfxSetDepthTest(bool depth_test) { GetCurrentRenderContext()->depth_test = depth_test; }
void GfxSetEffectFlag(bool effect_flag) { GetCurrentRenderContext()->effect_flag = effect_flag; }
bool GfxGetDepthWrite() { return GetCurrentRenderContext()->depth_write; }
bool GfxGetDepthTest() { return GetCurrentRenderContext()->depth_test; }
void GfxSetBlendMode(BlendMode blend) { GetCurrentRenderContext()->blend = blend; }
void GfxReplaceColour(const Colour& colour) {
  GetCurrentRenderContext()->ReplaceColour(true, colour);
}
void GfxResetColour() { GetCurrentRenderContext()->has_colour = false; }
void GfxSetColourFactor(const Colour& factor) { GetCurrentRenderContext()->colour_factor = factor; }
void GfxSetVectorFactor(const Colour& factor) { GetCurrentRenderContext()->vector_factor = factor; }
void GfxSetEffectValues(const Vector4& a, const Vector4& b, float scalar) {
  GetCurrentRenderContext()->SetEffectValues(a, b, scalar);
}
void GfxSetEffectPath(const PathSegment& path) { GetCurrentRenderContext()->path = path; }
void GfxSetEffectScalar(float scalar) { GetCurrentRenderContext()->scalar_b = scalar; }
void GfxSetDrawCallback(void* argument, DrawRecord::Callback callback, uint32_t value) {
  GetCurrentRenderContext()->SetDrawCallback(argument, callback, value);
}
void GfxClearDrawCallback() { GetCurrentRenderContext()->ClearDrawCallback(); }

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
GUEST_ALIAS(0x821F5B58, GfxSetStateFlagA, GfxSetHalfPixel);
GUEST_ALIAS(0x821F5B68, GfxSetStateFlagB, GfxSetDepthWrite);
GUEST_ALIAS(0x821F5B78, GfxSetStateFlagC, GfxSetDepthTest);
GUEST_FUNCTION(0x821F5B88, GfxSetFlagAndColor);
GUEST_ALIAS(0x821F5BA0, GfxSetStateFlagD, GfxSetEffectFlag);
GUEST_ALIAS(0x821F5BB0, GfxSetStateFlagE, GfxSetSpins);
GUEST_ALIAS(0x821F5BC0, GfxSetStateVectorB, GfxSetColourFactor);
GUEST_ALIAS(0x821F5BD0, GfxSetStateVectorC, GfxSetVectorFactor);
GUEST_ALIAS(0x821F5BE0, GfxSetModeWord, GfxSetBlendMode);
GUEST_ALIAS(0x821F5BF0, GfxSetStateTriple, GfxSetDrawCallback);
GUEST_ALIAS(0x821F5C08, GfxClearStateTriple, GfxClearDrawCallback);
GUEST_ALIAS(0x821F5C18, GfxSetStateVectorPair, GfxSetEffectValues);
GUEST_ALIAS(0x821F5C30, GfxSetStateBlock, GfxSetEffectPath);
GUEST_ALIAS(0x821F5C40, GfxSetStateFloat, GfxSetEffectScalar);
GUEST_ALIAS(0x821F5C60, GfxGetStateFlagB, GfxGetDepthWrite);
GUEST_ALIAS(0x821F5C70, GfxGetStateFlagC, GfxGetDepthTest);
GUEST_FUNCTION(0x821F5CD8, GetActiveCamera);
GUEST_FUNCTION(0x821F6530, SetActiveCamera);
GUEST_FUNCTION(0x821FFEC8, GfxLoadCameraMatrices);

}  // namespace tavrin
