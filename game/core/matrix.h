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
};
GUEST_SIZE(Matrix, 64);

inline constexpr Matrix kIdentity{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};

// out = b * a: the result applies b first. The output may be one of the operands.
void Matrix4Multiply(Matrix* out, const Matrix* a, const Matrix* b);
// The same with the output last.
void MatrixMultiplyInto(const Matrix* a, const Matrix* b, Matrix* out);
// m = b * m
void MatrixPreMultiply(Matrix* m, const Matrix* b);

Matrix Transposed(const Matrix& matrix);
void Matrix4Transpose(const Matrix* source, Matrix* out);
// Returns the output. A matrix that has no inverse gives infinities.
Matrix* MatrixInvert(const Matrix* source, Matrix* out);

// These put a turn, a size or a move in front of what the matrix did before. The axis may have any
// length but zero; angles are in radians.
void MatrixRotateAxis(Matrix* m, float angle, float x, float y, float z);
void MatrixRotateAxisV(Matrix* m, const Vector3* axis, float angle);
void MatrixScale(Matrix* m, float x, float y, float z);
void MatrixScaleV(Matrix* m, const Vector3* scale);
void MatrixScaleUniform(Matrix* m, float scale);
void MatrixTranslate(Matrix* m, float x, float y, float z);
void MatrixTranslateV(Matrix* m, const Vector3* offset);

// These turn after what the matrix did before.
void MatrixRotateAxisPost(Matrix* m, float angle, float x, float y, float z);
void MatrixRotateAxisPostV(Matrix* m, const Vector3* axis, float angle);

// Where something stands, how it is turned, and how large it is. The turn is an axis and an angle
// in degrees; without an axis, it is about z.
Matrix PlaceMatrix(const Vector3& position, const Vector4& turn, const Vector3& scale);

// Moves a point by a matrix, which may have a perspective. Both points may be the same vector.
void TransformPointProjective(Vector3* out, const Matrix* matrix, const Vector3* point);

// Axis and angle of the turn from one orientation to another. The angle has no sign.
void FrameRotationAxisAngle(const Matrix* from, const Matrix* to, Vector3* axis,
                            guest::Be<float>* angle);

}  // namespace tavrin
