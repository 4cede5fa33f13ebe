#include "console/matrix.h"

#include <gtest/gtest.h>

#include <array>

namespace console {
namespace {

using guest::Be;

// Where a matrix moves a point, with the division by its last coordinate.
std::array<float, 3> Apply(const MatrixRows& m, float x, float y, float z) {
  std::array<float, 4> to;
  for (int i = 0; i < 4; ++i) to[i] = x * m[0][i] + y * m[1][i] + z * m[2][i] + m[3][i];
  return {to[0] / to[3], to[1] / to[3], to[2] / to[3]};
}

TEST(ConsoleMatrix, ProjectsTheSeenSpaceToTheScreen) {
  MatrixRows m;
  BuildFovProjectionMatrix(m, 1.5707964f, 2, 1, 101);
  const auto expect = [&](std::array<float, 3> point, std::array<float, 3> screen) {
    const auto to = Apply(m, point[0], point[1], point[2]);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(to[i], screen[i], 1e-5f) << i;
  };
  expect({2, 1, -1}, {1, 1, 0});
  expect({-202, 101, -101}, {-1, 1, 1});
  BuildOrthoOffCenterMatrix(m, 10, 30, -5, 5, 1, 101);
  expect({10, -5, -1}, {-1, -1, 0});
  expect({30, 0, -101}, {1, 0, 1});

  MatrixRows inverse;
  Be<float> determinant;
  EXPECT_EQ(&InvertMatrix(inverse, &determinant, m), &inverse);
  EXPECT_FLOAT_EQ(determinant, 0.1f * 0.2f * -0.01f);
  const auto back = Apply(inverse, 1, 0, 1);
  EXPECT_NEAR(back[0], 30, 1e-4f);
  EXPECT_NEAR(back[2], -101, 1e-3f);
}

}  // namespace
}  // namespace console
