#include "game/render/matrix_stacks.h"

#include <algorithm>
#include <iterator>

#include "console/debugger.h"
#include "guest/table.h"

namespace tavrin {
namespace {

Matrix* Top(MatrixStacks* stacks, MatrixStack stack) {
  switch (stack) {
    case MatrixStack::kModelView:
      return MatrixStackModelView(stacks);
    case MatrixStack::kProjection:
      return MatrixStackProjection(stacks);
  }
  return nullptr;
}

void Push(Matrix* entries, guest::Be<uint32_t>* depth, uint32_t limit) {
  if (*depth + 1 >= limit) {
    console::BreakIntoDebugger();
    return;
  }
  entries[*depth + 1] = entries[*depth];
  ++*depth;
}

// Changes the top of a stack.
template <auto kChange, class... A>
void Change(MatrixStacks* stacks, MatrixStack stack, A... arguments) {
  if (Matrix* const top = Top(stacks, stack)) kChange(top, arguments...);
  stacks->changed = true;
}

void Copy(Matrix* to, const Matrix* from) { *to = *from; }

void MatrixStackUpdateDerived(MatrixStacks* stacks) {
  const Matrix* const model_view = MatrixStackModelView(stacks);
  const Matrix* const projection = MatrixStackProjection(stacks);
  stacks->model_view_transposed = Transposed(*model_view);
  stacks->projection_transposed = Transposed(*projection);
  Matrix4Multiply(&stacks->combined, projection, model_view);
  stacks->combined_transposed = Transposed(stacks->combined);
  MatrixInvert(model_view, &stacks->inverse);
  stacks->inverse_transposed = Transposed(stacks->inverse);
  stacks->changed = false;
}

}  // namespace

MatrixStacks::MatrixStacks() {
  std::fill(std::begin(model_view), std::end(model_view), kIdentity);
  std::fill(std::begin(projection), std::end(projection), kIdentity);
}

void MatrixStackPush(MatrixStacks* stacks, MatrixStack stack) {
  if (stack == MatrixStack::kModelView)
    Push(stacks->model_view, &stacks->model_view_depth, MatrixStacks::kModelViewLimit);
  else if (stack == MatrixStack::kProjection)
    Push(stacks->projection, &stacks->projection_depth, MatrixStacks::kProjectionLimit);
}

void MatrixStackPop(MatrixStacks* stacks, MatrixStack stack) {
  if (stack == MatrixStack::kModelView && stacks->model_view_depth > 0) --stacks->model_view_depth;
  if (stack == MatrixStack::kProjection && stacks->projection_depth > 0) --stacks->projection_depth;
  stacks->changed = true;
}

void MatrixStackLoad(MatrixStacks* stacks, MatrixStack stack, const Matrix* matrix) {
  Change<Copy>(stacks, stack, matrix);
}
void MatrixStackMultiply(MatrixStacks* stacks, MatrixStack stack, const Matrix* matrix) {
  Change<MatrixPreMultiply>(stacks, stack, matrix);
}
void MatrixStackTranslate(MatrixStacks* stacks, MatrixStack stack, float x, float y, float z) {
  Change<MatrixTranslate>(stacks, stack, x, y, z);
}
void MatrixStackScale(MatrixStacks* stacks, MatrixStack stack, float x, float y, float z) {
  Change<MatrixScale>(stacks, stack, x, y, z);
}
void MatrixStackScaleUniform(MatrixStacks* stacks, MatrixStack stack, float scale) {
  Change<MatrixScaleUniform>(stacks, stack, scale);
}

Matrix* MatrixStackModelView(MatrixStacks* stacks) {
  return &stacks->model_view[stacks->model_view_depth];
}
Matrix* MatrixStackProjection(MatrixStacks* stacks) {
  return &stacks->projection[stacks->projection_depth];
}

const Matrix* MatrixStacksGetCombined(MatrixStacks* stacks) {
  if (stacks->changed) MatrixStackUpdateDerived(stacks);
  return &stacks->combined;
}

GUEST_ALIAS(0x8220E000, MatrixStacksInit, guest::Construct<MatrixStacks>);
GUEST_FUNCTION(0x8220DBC8, MatrixStackPush);
GUEST_FUNCTION(0x8220DCE0, MatrixStackLoad);
GUEST_FUNCTION(0x8220DD58, MatrixStackMultiply);
GUEST_FUNCTION(0x8220DDC8, MatrixStackTranslate);
GUEST_FUNCTION(0x8220DE30, MatrixStackScale);
GUEST_FUNCTION(0x8220DE98, MatrixStackScaleUniform);
GUEST_ALIAS(0x8220DF08, MatrixStackTop1, MatrixStackModelView);
GUEST_ALIAS(0x8220DF20, MatrixStackTop2, MatrixStackProjection);
GUEST_FUNCTION(0x8220DF38, MatrixStackUpdateDerived);
GUEST_FUNCTION(0x8220E140, MatrixStacksGetCombined);

}  // namespace tavrin
