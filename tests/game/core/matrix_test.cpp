#include "game/core/matrix.h"

#include <gtest/gtest.h>

namespace tavrin {
namespace {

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

TEST(Matrix, ProductMayReplaceAnOperand) {
  const Matrix a = Numbered(1), b = Numbered(-3);
  Matrix separate, left = a, right = b;
  Matrix4Multiply(&separate, &a, &b);
  Matrix4Multiply(&left, &left, &b);
  Matrix4Multiply(&right, &a, &right);
  for (const Matrix& product : {separate, left, right}) ExpectProduct(product, a, b);
  ExpectProduct(b, kIdentity, b);
}

}  // namespace
}  // namespace tavrin
