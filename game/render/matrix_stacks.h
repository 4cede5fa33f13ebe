#pragma once

#include "game/core/matrix.h"

namespace tavrin {

enum class MatrixStack : int32_t { kModelView = 1, kProjection = 2 };

// Two stacks of transforms, and the matrices that effects need from their tops.
struct MatrixStacks {
  static constexpr uint32_t kModelViewLimit = 16, kProjectionLimit = 8;

  MatrixStacks();

  guest::Be<uint32_t> model_view_depth, projection_depth;  // index of the top
  Matrix model_view[kModelViewLimit];                      // +8
  Matrix projection[kProjectionLimit];                     // +1032

  // Computed by MatrixStacksGetCombined when a top has changed.
  Matrix combined = kIdentity;  // +1544: model-view, then projection
  Matrix inverse = kIdentity;   // of the model-view
  Matrix model_view_transposed = kIdentity, projection_transposed = kIdentity;  // +1672
  Matrix combined_transposed = kIdentity, inverse_transposed = kIdentity;       // +1800
  guest::Be<bool> changed;                                                      // +1928
};
GUEST_SIZE(MatrixStacks, 1932);

// Copies the top one place up. A full stack traps and stays as it is.
void MatrixStackPush(MatrixStacks* stacks, MatrixStack stack);
// The last entry stays.
void MatrixStackPop(MatrixStacks* stacks, MatrixStack stack);

// These change the top. The newest transform is the first to be applied to a point.
void MatrixStackLoad(MatrixStacks* stacks, MatrixStack stack, const Matrix* matrix);
void MatrixStackMultiply(MatrixStacks* stacks, MatrixStack stack, const Matrix* matrix);
void MatrixStackTranslate(MatrixStacks* stacks, MatrixStack stack, float x, float y, float z);
void MatrixStackScale(MatrixStacks* stacks, MatrixStack stack, float x, float y, float z);
void MatrixStackScaleUniform(MatrixStacks* stacks, MatrixStack stack, float scale);

Matrix* MatrixStackModelView(MatrixStacks* stacks);   // of the model-view
Matrix* MatrixStackProjection(MatrixStacks* stacks);  // of the projection
// Brings the computed matrices up to date.
const Matrix* MatrixStacksGetCombined(MatrixStacks* stacks);

}  // namespace tavrin
