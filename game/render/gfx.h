#pragma once

#include "game/core/title.h"
#include "game/render/render_context.h"

// The functions that a drawable calls to show itself. They act on the context that is being built,
// so they only work inside Drawable::Draw.
namespace tavrin {

// Null while none is being built. GfxBeginFrame sets it.
inline constexpr title::Global<Ptr<RenderContext>> kCurrentRenderContext{0x82703A64};
RenderContext* GetCurrentRenderContext();

void GfxPushMatrix(MatrixStack stack);
void GfxPopMatrix(MatrixStack stack);
void GfxMultMatrix(MatrixStack stack, const Matrix& matrix);
void GfxTranslate(MatrixStack stack, float x, float y, float z);
void GfxScale(MatrixStack stack, float x, float y, float z);
void GfxScaleUniform(MatrixStack stack, float scale);
const Matrix& GfxGetModelViewTop();
const Matrix& GfxUpdateMatrices();  // model-view and projection together

// Records a draw with the matrices and values of this moment; nothing without a part or an effect.
// The owner's death cancels it.
void GfxSubmitToCurrent(RefCountedObject* owner, MeshPart* part, uint32_t section,
                        RenderResource* effect, Material* material, int32_t layer, bool tag);

// Values of the draws that follow, also in later frames. Put back what you change.
void GfxSetHalfPixel(bool half_pixel);
void GfxSetDepthWrite(bool depth_write);
void GfxSetDepthTest(bool depth_test);
void GfxSetEffectFlag(bool effect_flag);
bool GfxGetDepthWrite();
bool GfxGetDepthTest();
void GfxSetBlendMode(BlendMode blend);
// A colour in place of the material's, and the material's again.
void GfxReplaceColour(const Colour& colour);
void GfxResetColour();
// Factors for the material's first vector, the colour, and its second.
void GfxSetColourFactor(const Colour& colour_factor);
void GfxSetVectorFactor(const Colour& vector_factor);
// Values whose meaning depends on the effect.
void GfxSetEffectValues(const Vector4& a, const Vector4& b, float scalar);
void GfxSetEffectPath(const PathSegment& path);
void GfxSetEffectScalar(float scalar);
// Called before each draw. Changes nothing without argument and function.
void GfxSetDrawCallback(void* argument, DrawRecord::Callback callback, uint32_t value);
void GfxClearDrawCallback();

// The camera of the context that is being built, or of the one before if it has none.
Camera* GetActiveCamera();
void SetActiveCamera(Camera* camera);

}  // namespace tavrin
