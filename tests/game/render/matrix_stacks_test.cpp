#include "game/render/matrix_stacks.h"

#include <gtest/gtest.h>

#include <cstring>

namespace tavrin {
namespace {

using enum MatrixStack;

bool operator==(const Matrix& a, const Matrix& b) { return !std::memcmp(&a, &b, sizeof(a)); }

TEST(MatrixStacks, TheNewestTransformActsFirst) {
  MatrixStacks stacks;
  MatrixStackTranslate(&stacks, kModelView, 1, 2, 3);
  MatrixStackScaleUniform(&stacks, kModelView, 2);
  const Matrix expected{{{2, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, 2, 0}, {1, 2, 3, 1}}};
  EXPECT_TRUE(*MatrixStackModelView(&stacks) == expected);
  EXPECT_TRUE(*MatrixStackProjection(&stacks) == kIdentity);
}

TEST(MatrixStacks, KeepTheirTopWhenFullOrEmpty) {
  MatrixStacks stacks;
  for (const auto& [stack, limit] : {std::pair{kModelView, 16}, {kProjection, 8}}) {
    const auto top = [&] {
      return stack == kModelView ? MatrixStackModelView(&stacks) : MatrixStackProjection(&stacks);
    };
    const Matrix* const bottom = top();
    for (int i = 1; i < limit; ++i) {
      MatrixStackPush(&stacks, stack);
      EXPECT_EQ(top(), bottom + i);
    }
    MatrixStackPush(&stacks, stack);
    EXPECT_EQ(top(), bottom + limit - 1);
    for (int i = 0; i < limit + 2; ++i) MatrixStackPop(&stacks, stack);
    EXPECT_EQ(top(), bottom);
  }
}

TEST(MatrixStacks, ComputeWhatDependsOnTheirTops) {
  MatrixStacks stacks;
  const Matrix projection{{{1, 0, 0, 5}, {0, 2, 0, 0}, {0, 0, 3, 0}, {0, 0, 0, 4}}};
  MatrixStackLoad(&stacks, kProjection, &projection);
  MatrixStackTranslate(&stacks, kModelView, 1, 2, 3);
  const Matrix combined{{{1, 0, 0, 5}, {0, 2, 0, 0}, {0, 0, 3, 0}, {1, 4, 9, 9}}};
  EXPECT_TRUE(*MatrixStacksGetCombined(&stacks) == combined);
  EXPECT_TRUE(stacks.combined_transposed == Transposed(combined));
  EXPECT_EQ(Float3(stacks.inverse.position()), (Float3{-1, -2, -3}));
  EXPECT_TRUE(stacks.projection_transposed == Transposed(projection));

  // A pushed top is the same one, and a popped top another.
  MatrixStackPush(&stacks, kModelView);
  MatrixStackScale(&stacks, kModelView, 0, 0, 0);
  EXPECT_FALSE(*MatrixStacksGetCombined(&stacks) == combined);
  MatrixStackPop(&stacks, kModelView);
  EXPECT_TRUE(*MatrixStacksGetCombined(&stacks) == combined);
}

}  // namespace
}  // namespace tavrin
