#include "game/render/matrix_stacks.h"

#include <gtest/gtest.h>

#include <cstring>

namespace tavrin {
namespace {

using enum MatrixStack;

bool operator==(const Matrix& a, const Matrix& b) { return !std::memcmp(&a, &b, sizeof(a)); }

TEST(MatrixStacks, TheNewestTransformActsFirst) {
  MatrixStacks stacks;
  stacks.Translate(kModelView, 1, 2, 3);
  stacks.ScaleUniform(kModelView, 2);
  const Matrix expected{{{2, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, 2, 0}, {1, 2, 3, 1}}};
  EXPECT_TRUE(*stacks.ModelViewTop() == expected);
  EXPECT_TRUE(*stacks.ProjectionTop() == kIdentity);
}

TEST(MatrixStacks, KeepTheirTopWhenFullOrEmpty) {
  MatrixStacks stacks;
  for (const auto& [stack, limit] : {std::pair{kModelView, 16}, {kProjection, 8}}) {
    const auto top = [&] { return stack == kModelView ? stacks.ModelViewTop() : stacks.ProjectionTop(); };
    const Matrix* const bottom = top();
    for (int i = 1; i < limit; ++i) {
      stacks.Push(stack);
      EXPECT_EQ(top(), bottom + i);
    }
    stacks.Push(stack);
    EXPECT_EQ(top(), bottom + limit - 1);
    for (int i = 0; i < limit + 2; ++i) stacks.Pop(stack);
    EXPECT_EQ(top(), bottom);
  }
}

TEST(MatrixStacks, ComputeWhatDependsOnTheirTops) {
  MatrixStacks stacks;
  const Matrix projection{{{1, 0, 0, 5}, {0, 2, 0, 0}, {0, 0, 3, 0}, {0, 0, 0, 4}}};
  stacks.Load(kProjection, projection);
  stacks.Translate(kModelView, 1, 2, 3);
  const Matrix combined{{{1, 0, 0, 5}, {0, 2, 0, 0}, {0, 0, 3, 0}, {1, 4, 9, 9}}};
  EXPECT_TRUE(stacks.GetCombined() == combined);
  EXPECT_TRUE(stacks.combined_transposed == Transposed(combined));
  EXPECT_EQ(Float3(stacks.inverse.position()), (Float3{-1, -2, -3}));
  EXPECT_TRUE(stacks.projection_transposed == Transposed(projection));

  // A pushed top is the same one, and a popped top another.
  stacks.Push(kModelView);
  stacks.Scale(kModelView, 0, 0, 0);
  EXPECT_FALSE(stacks.GetCombined() == combined);
  stacks.Pop(kModelView);
  EXPECT_TRUE(stacks.GetCombined() == combined);
}

}  // namespace
}  // namespace tavrin
