#pragma once

#include "game/core/vector3.h"

namespace tavrin {

// Rows of four; points are row vectors, so the last row is the translation.
struct Matrix {
  guest::Be<float> m[4][4];

  Vector3& row(int i) { return reinterpret_cast<Vector3&>(m[i]); }
  const Vector3& row(int i) const { return reinterpret_cast<const Vector3&>(m[i]); }
  Vector3& position() { return row(3); }
  const Vector3& position() const { return row(3); }

  // Each puts its step in front of what the matrix did before: Translate and then Scale enlarges
  // something in its place. The axis may have any length but zero; angles are in radians.
  void Translate(Float3 offset);
  void Rotate(Float3 axis, float angle);
  void Scale(Float3 size);
  void Scale(float size) { Scale({size, size, size}); }
};
GUEST_SIZE(Matrix, 64);

inline constexpr Matrix kIdentity{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};

// A point goes through the first one, and then through the second.
Matrix operator*(const Matrix& first, const Matrix& second);
Matrix Transposed(const Matrix& matrix);
// A matrix that has no inverse gives infinities.
Matrix Inverse(const Matrix& matrix);

// A turn about an axis, by an angle in radians. Without an angle, the axis doesn't matter.
Matrix TurnMatrix(const Vector4& turn);
// Where something stands, how it is turned, and how large it is. The turn is an axis and an angle
// in degrees; without an axis, it is about z.
Matrix PlaceMatrix(const Vector3& position, const Vector4& turn, const Vector3& scale);

// Moves a point by a matrix, which may have a perspective.
Float3 Project(Float3 point, const Matrix& matrix);

// Axis and angle of the turn from one orientation to another. The angle has no sign.
void FindTurn(const Matrix& from, const Matrix& to, Vector3* axis, guest::Be<float>* angle);

}  // namespace tavrin
