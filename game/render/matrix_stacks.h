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

  // Computed by GetCombined when a top has changed.
  Matrix combined = kIdentity;  // +1544: model-view, then projection
  Matrix inverse = kIdentity;   // of the model-view
  Matrix model_view_transposed = kIdentity, projection_transposed = kIdentity;  // +1672
  Matrix combined_transposed = kIdentity, inverse_transposed = kIdentity;       // +1800
  guest::Be<bool> changed;                                                      // +1928

  // Copies the top one place up. A full stack traps and stays as it is.
  void Push(MatrixStack stack);
  // The last entry stays.
  void Pop(MatrixStack stack);

  // These change the top. The newest transform is the first to be applied to a point.
  void Load(MatrixStack stack, const Matrix& matrix);
  void Multiply(MatrixStack stack, const Matrix& matrix);
  void Translate(MatrixStack stack, float x, float y, float z);
  void Scale(MatrixStack stack, float x, float y, float z);
  void ScaleUniform(MatrixStack stack, float scale);

  Matrix* ModelViewTop();
  Matrix* ProjectionTop();
  // Brings the computed matrices up to date.
  const Matrix& GetCombined();
};
GUEST_SIZE(MatrixStacks, 1932);

}  // namespace tavrin
