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
      return stacks->ModelViewTop();
    case MatrixStack::kProjection:
      return stacks->ProjectionTop();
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

template <class F>
void ChangeTop(MatrixStacks* stacks, MatrixStack stack, F change) {
  if (Matrix* const top = Top(stacks, stack)) change(*top);
  stacks->changed = true;
}

void MatrixStackUpdateDerived(MatrixStacks* stacks) {
  const Matrix &model_view = *stacks->ModelViewTop(), &projection = *stacks->ProjectionTop();
  stacks->model_view_transposed = Transposed(model_view);
  stacks->projection_transposed = Transposed(projection);
  stacks->combined = model_view * projection;
  stacks->combined_transposed = Transposed(stacks->combined);
  stacks->inverse = Inverse(model_view);
  stacks->inverse_transposed = Transposed(stacks->inverse);
  stacks->changed = false;
}

}  // namespace

MatrixStacks::MatrixStacks() {
  std::fill(std::begin(model_view), std::end(model_view), kIdentity);
  std::fill(std::begin(projection), std::end(projection), kIdentity);
}

void MatrixStacks::Push(MatrixStack stack) {
  if (stack == MatrixStack::kModelView)
    tavrin::Push(model_view, &model_view_depth, kModelViewLimit);
  else if (stack == MatrixStack::kProjection)
    tavrin::Push(projection, &projection_depth, kProjectionLimit);
}

void MatrixStacks::Pop(MatrixStack stack) {
  if (stack == MatrixStack::kModelView && model_view_depth > 0) --model_view_depth;
  if (stack == MatrixStack::kProjection && projection_depth > 0) --projection_depth;
  changed = true;
}

void MatrixStacks::Load(MatrixStack stack, const Matrix& matrix) {
  ChangeTop(this, stack, [&](Matrix& top) { top = matrix; });
}
void MatrixStacks::Multiply(MatrixStack stack, const Matrix& matrix) {
  ChangeTop(this, stack, [&](Matrix& top) { top = matrix * top; });
}
void MatrixStacks::Translate(MatrixStack stack, float x, float y, float z) {
  ChangeTop(this, stack, [&](Matrix& top) { top.Translate({x, y, z}); });
}
void MatrixStacks::Scale(MatrixStack stack, float x, float y, float z) {
  ChangeTop(this, stack, [&](Matrix& top) { top.Scale({x, y, z}); });
}
void MatrixStacks::ScaleUniform(MatrixStack stack, float scale) {
  ChangeTop(this, stack, [&](Matrix& top) { top.Scale(scale); });
}

Matrix* MatrixStacks::ModelViewTop() { return &model_view[model_view_depth]; }
Matrix* MatrixStacks::ProjectionTop() { return &projection[projection_depth]; }

const Matrix& MatrixStacks::GetCombined() {
  if (changed) MatrixStackUpdateDerived(this);
  return combined;
}

GUEST_ALIAS(0x8220E000, MatrixStacksInit, guest::Construct<MatrixStacks>);
GUEST_ALIAS(0x8220DBC8, MatrixStackPush, MatrixStacks::Push);
GUEST_ALIAS(0x8220DCE0, MatrixStackLoad, MatrixStacks::Load);
GUEST_ALIAS(0x8220DD58, MatrixStackMultiply, MatrixStacks::Multiply);
GUEST_ALIAS(0x8220DDC8, MatrixStackTranslate, MatrixStacks::Translate);
GUEST_ALIAS(0x8220DE30, MatrixStackScale, MatrixStacks::Scale);
GUEST_ALIAS(0x8220DE98, MatrixStackScaleUniform, MatrixStacks::ScaleUniform);
GUEST_ALIAS(0x8220DF08, MatrixStackTop1, MatrixStacks::ModelViewTop);
GUEST_ALIAS(0x8220DF20, MatrixStackTop2, MatrixStacks::ProjectionTop);
GUEST_FUNCTION(0x8220DF38, MatrixStackUpdateDerived);
GUEST_ALIAS(0x8220E140, MatrixStacksGetCombined, MatrixStacks::GetCombined);

}  // namespace tavrin
