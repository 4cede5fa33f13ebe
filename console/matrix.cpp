#include "console/matrix.h"

#include <algorithm>
#include <cmath>

#include "guest/function.h"

namespace console {
namespace {

using guest::Be;

void Store(const float (&rows)[4][4], MatrixRows& out) {
  for (int i = 0; i < 4; ++i) std::copy_n(rows[i], 4, out[i]);
}

}  // namespace

void BuildFovProjectionMatrix(MatrixRows& out, float field_of_view, float aspect, float near,
                              float far) {
  const float y = 1 / std::tan(field_of_view / 2), depth = far / (near - far);
  Store({{y / aspect, 0, 0, 0}, {0, y, 0, 0}, {0, 0, depth, -1}, {0, 0, near * depth, 0}}, out);
}

void BuildOrthoOffCenterMatrix(MatrixRows& out, float left, float right, float bottom, float top,
                               float near, float far) {
  Store(
      {{2 / (right - left), 0, 0, 0},
       {0, 2 / (top - bottom), 0, 0},
       {0, 0, 1 / (near - far), 0},
       {(left + right) / (left - right), (top + bottom) / (bottom - top), near / (near - far), 1}},
      out);
}

MatrixRows& InvertMatrix(MatrixRows& out, Be<float>* determinant, const MatrixRows& matrix) {
  double m[4][4];
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column) m[row][column] = matrix[row][column];
  // Determinants of two columns of the upper and of the lower two rows.
  const auto two = [&m](int row, int i, int j) {
    return m[row][i] * m[row + 1][j] - m[row][j] * m[row + 1][i];
  };
  const double a01 = two(0, 0, 1), a02 = two(0, 0, 2), a03 = two(0, 0, 3);
  const double a12 = two(0, 1, 2), a13 = two(0, 1, 3), a23 = two(0, 2, 3);
  const double b01 = two(2, 0, 1), b02 = two(2, 0, 2), b03 = two(2, 0, 3);
  const double b12 = two(2, 1, 2), b13 = two(2, 1, 3), b23 = two(2, 2, 3);
  const double whole = a01 * b23 - a02 * b13 + a03 * b12 + a12 * b03 - a13 * b02 + a23 * b01;
  if (determinant) *determinant = static_cast<float>(whole);
  const double scale = 1 / whole;
  const auto three = [scale](const double* row, int i, int j, int k, double jk, double ik,
                             double ij) {
    return static_cast<float>((row[i] * jk - row[j] * ik + row[k] * ij) * scale);
  };
  Store({{three(m[1], 1, 2, 3, b23, b13, b12), -three(m[0], 1, 2, 3, b23, b13, b12),
          three(m[3], 1, 2, 3, a23, a13, a12), -three(m[2], 1, 2, 3, a23, a13, a12)},
         {-three(m[1], 0, 2, 3, b23, b03, b02), three(m[0], 0, 2, 3, b23, b03, b02),
          -three(m[3], 0, 2, 3, a23, a03, a02), three(m[2], 0, 2, 3, a23, a03, a02)},
         {three(m[1], 0, 1, 3, b13, b03, b01), -three(m[0], 0, 1, 3, b13, b03, b01),
          three(m[3], 0, 1, 3, a13, a03, a01), -three(m[2], 0, 1, 3, a13, a03, a01)},
         {-three(m[1], 0, 1, 2, b12, b02, b01), three(m[0], 0, 1, 2, b12, b02, b01),
          -three(m[3], 0, 1, 2, a12, a02, a01), three(m[2], 0, 1, 2, a12, a02, a01)}},
        out);
  return out;
}

GUEST_FUNCTION(0x82240F50, BuildFovProjectionMatrix);
GUEST_FUNCTION(0x822411C0, BuildOrthoOffCenterMatrix);
GUEST_FUNCTION(0x82240C88, InvertMatrix);

}  // namespace console
