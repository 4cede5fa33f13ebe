#include "game/core/matrix.h"

#include <gtest/gtest.h>

#include <cstring>
#include <numbers>

namespace tavrin {
namespace {

constexpr float kQuarter = std::numbers::pi_v<float> / 2;

Float3 Apply(const Matrix& m, Float3 p) {
  return Float3(m.row(0)) * p.x + Float3(m.row(1)) * p.y + Float3(m.row(2)) * p.z + m.position();
}
void ExpectNear(Float3 a, Float3 b) { EXPECT_LT(Length(a - b), 1e-5f) << a.x << a.y << a.z; }

Matrix Numbered(float first) {
  Matrix matrix;
  for (int i = 0; i < 16; ++i) matrix.m[i / 4][i % 4] = first + static_cast<float>(i * i % 7);
  return matrix;
}

void ExpectProduct(const Matrix& product, const Matrix& a, const Matrix& b) {
  for (int row = 0; row < 4; ++row) {
    for (int column = 0; column < 4; ++column) {
      float sum = 0;
      for (int k = 0; k < 4; ++k) sum += b.m[row][k] * a.m[k][column];
      EXPECT_EQ(product.m[row][column], sum) << row << ' ' << column;
    }
  }
}

TEST(Matrix, ProductAppliesTheFirstOneFirst) {
  const Matrix a = Numbered(1), b = Numbered(-3);
  ExpectProduct(b * a, a, b);
  ExpectProduct(b, kIdentity, b);

  Matrix move = kIdentity, turn = kIdentity;
  move.Translate({10, 0, 0});
  turn.Rotate({0, 0, 1}, kQuarter);
  ExpectNear((move * turn).position(), {0, 10, 0});
}

TEST(Matrix, StepsApplyInFrontOfWhatWasThere) {
  Matrix m = kIdentity;
  m.Translate({10, 0, 0});
  m.Rotate({0, 0, 5}, kQuarter);  // the axis needs no unit length
  m.Scale({2, 3, 4});
  ExpectNear(Apply(m, {1, 0, 0}), {10, 2, 0});
  ExpectNear(Apply(m, {0, 1, 1}), {7, 0, 4});
}

TEST(Matrix, InverseUndoesIt) {
  const Matrix m{{{2, 1, 0, 0.5f}, {-1, 3, 1, 0}, {0, 1, 4, 0}, {100, -50, 25, 1}}};
  const Matrix product = m * Inverse(m);
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column)
      EXPECT_NEAR(product.m[row][column], row == column, 1e-5) << row << column;
}

TEST(Matrix, TransposingMovesTheBitsAsTheyAre) {
  Matrix m = kIdentity;
  const uint8_t odd_nan[] = {0x7F, 0x81, 0x23, 0x45};
  std::memcpy(&m.m[1][3], odd_nan, 4);
  const Matrix transposed = Transposed(m);
  EXPECT_EQ(std::memcmp(&transposed.m[3][1], odd_nan, 4), 0);
}

TEST(Matrix, FindsTheTurnBetweenTwoFrames) {
  Vector3 axis;
  guest::Be<float> angle;
  const Matrix start = kIdentity;
  FindTurn(start, start, &axis, &angle);
  ExpectNear(axis, {0, 0, 1});
  EXPECT_EQ(angle, 0);

  const struct {
    Float3 axis;
    float angle;
  } turns[] = {{{0, 1, 0}, 0.3f}, {{1, 0, 0}, 2}, {{0.6f, 0, 0.8f}, 1}, {{0.36f, 0.48f, 0.8f}, 3}};
  for (const auto& turn : turns) {
    Matrix turned = start;
    turned.Rotate(turn.axis, turn.angle);
    FindTurn(start, turned, &axis, &angle);
    ExpectNear(axis, turn.axis);
    EXPECT_NEAR(angle, turn.angle, 1e-3);
  }
}

}  // namespace
}  // namespace tavrin
