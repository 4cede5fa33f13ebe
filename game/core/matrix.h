#pragma once

#include "game/core/vector3.h"

namespace tavrin {

// Rows of four; points are row vectors, so the last row is the translation.
struct Matrix {
  guest::Be<float> m[4][4];

  Vector3& position() { return reinterpret_cast<Vector3&>(m[3]); }
  const Vector3& position() const { return reinterpret_cast<const Vector3&>(m[3]); }
};
GUEST_SIZE(Matrix, 64);

inline constexpr Matrix kIdentity{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};

// out = b * a: the result applies b first. The output may be one of the operands.
void Matrix4Multiply(Matrix* out, const Matrix* a, const Matrix* b);
Matrix Transposed(const Matrix& matrix);

}  // namespace tavrin
