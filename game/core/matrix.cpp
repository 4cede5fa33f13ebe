#include "game/core/matrix.h"

#include <immintrin.h>

#include <numbers>

#include "console/matrix.h"
#include "guest/function.h"

namespace tavrin {
namespace {

// Two rows at a time, each in one half of a register.
__m256i SwapBytes(__m256i rows) {
  const __m128i order = _mm_set_epi8(12, 13, 14, 15, 8, 9, 10, 11, 4, 5, 6, 7, 0, 1, 2, 3);
  return _mm256_shuffle_epi8(rows, _mm256_broadcastsi128_si256(order));
}
__m256 LoadTwo(const guest::Be<float>* rows) {
  const __m256i bits = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(rows));
  return _mm256_castsi256_ps(SwapBytes(bits));
}
__m256 LoadTwice(const guest::Be<float>* row) {
  const __m128i bits = _mm_loadu_si128(reinterpret_cast<const __m128i*>(row));
  return _mm256_castsi256_ps(SwapBytes(_mm256_broadcastsi128_si256(bits)));
}
void StoreTwo(guest::Be<float>* rows, __m256 value) {
  const __m256i bits = SwapBytes(_mm256_castps_si256(value));
  _mm256_storeu_si256(reinterpret_cast<__m256i*>(rows), bits);
}

Matrix RotationAbout(Float3 axis, float angle) {
  const auto [x, y, z] = axis * (1.0f / Length(axis));
  const float s = static_cast<float>(std::sin(static_cast<double>(angle)));
  const float c = static_cast<float>(std::cos(static_cast<double>(angle)));
  const float t = 1.0f - c, tx = t * x, ty = t * y, tz = t * z;
  return {{{MulAdd(tx, x, c), MulAdd(tx, y, s * z), MulAdd(tx, z, -s * y), 0},
           {MulAdd(tx, y, -s * z), MulAdd(ty, y, c), MulAdd(ty, z, s * x), 0},
           {MulAdd(tx, z, s * y), MulAdd(ty, z, -s * x), MulAdd(tz, z, c), 0},
           {0, 0, 0, 1}}};
}

// The same with the title's parameters. An output may be one of the operands.
void Matrix4Multiply(Matrix* out, const Matrix* a, const Matrix* b) { *out = *b * *a; }
void MatrixMultiplyInto(const Matrix* a, const Matrix* b, Matrix* out) { *out = *b * *a; }
void MatrixPreMultiply(Matrix* m, const Matrix* b) { *m = *b * *m; }
void Matrix4Transpose(const Matrix* source, Matrix* out) { *out = Transposed(*source); }
Matrix* MatrixInvert(const Matrix* source, Matrix* out) { return &(*out = Inverse(*source)); }
void MatrixRotateAxis(Matrix* m, float angle, float x, float y, float z) {
  m->Rotate({x, y, z}, angle);
}
void MatrixRotateAxisV(Matrix* m, const Vector3* axis, float angle) { m->Rotate(*axis, angle); }
void MatrixScale(Matrix* m, float x, float y, float z) { m->Scale({x, y, z}); }
void MatrixScaleV(Matrix* m, const Vector3* size) { m->Scale(*size); }
void MatrixScaleUniform(Matrix* m, float size) { m->Scale(size); }
void MatrixTranslate(Matrix* m, float x, float y, float z) { m->Translate({x, y, z}); }
void MatrixTranslateV(Matrix* m, const Vector3* offset) { m->Translate(*offset); }
void TransformPointProjective(Vector3* out, const Matrix* matrix, const Vector3* point) {
  *out = Project(*point, *matrix);
}

// These turn after what the matrix did before.
void MatrixRotateAxisPostV(Matrix* m, const Vector3* axis, float angle) {
  *m = *m * RotationAbout(*axis, angle);
}
void MatrixRotateAxisPost(Matrix* m, float angle, float x, float y, float z) {
  *m = *m * RotationAbout({x, y, z}, angle);
}

}  // namespace

Matrix operator*(const Matrix& first, const Matrix& second) {
  const __m256 left[] = {LoadTwo(first.m[0]), LoadTwo(first.m[2])};
  const __m256 right[] = {LoadTwice(second.m[0]), LoadTwice(second.m[1]), LoadTwice(second.m[2]),
                          LoadTwice(second.m[3])};
  Matrix product;
  for (int i : {0, 1}) {
    __m256 sum = _mm256_mul_ps(_mm256_permute_ps(left[i], 0x00), right[0]);
    sum = _mm256_fmadd_ps(_mm256_permute_ps(left[i], 0x55), right[1], sum);
    sum = _mm256_fmadd_ps(_mm256_permute_ps(left[i], 0xAA), right[2], sum);
    sum = _mm256_fmadd_ps(_mm256_permute_ps(left[i], 0xFF), right[3], sum);
    StoreTwo(product.m[2 * i], sum);
  }
  return product;
}

Matrix Transposed(const Matrix& matrix) {
  // Moves whole floats about, so their byte order doesn't matter.
  __m128 rows[4];
  for (int i = 0; i < 4; ++i) rows[i] = _mm_loadu_ps(reinterpret_cast<const float*>(matrix.m[i]));
  _MM_TRANSPOSE4_PS(rows[0], rows[1], rows[2], rows[3]);
  Matrix result;
  for (int i = 0; i < 4; ++i) _mm_storeu_ps(reinterpret_cast<float*>(result.m[i]), rows[i]);
  return result;
}

Matrix Inverse(const Matrix& matrix) {
  Matrix result;
  console::InvertMatrix(result.m, nullptr, matrix.m);
  return result;
}

// Only the last row changes. It is rounded as in the product with a whole matrix.
void Matrix::Translate(Float3 offset) {
  const auto& [a, b, c, last] = m;
  for (int i = 0; i < 4; ++i)
    m[3][i] = last[i] + MulAdd(offset.z, c[i], MulAdd(offset.y, b[i], offset.x * a[i]));
}
void Matrix::Rotate(Float3 axis, float angle) { *this = RotationAbout(axis, angle) * *this; }
void Matrix::Scale(Float3 size) {
  *this = Matrix{{{size.x, 0, 0, 0}, {0, size.y, 0, 0}, {0, 0, size.z, 0}, {0, 0, 0, 1}}} * *this;
}

Float3 Project(Float3 point, const Matrix& matrix) {
  const auto& m = matrix.m;
  const auto [x, y, z] = point;
  const auto column = [&](int i) {
    return MulAdd(z, m[2][i], MulAdd(x, m[0][i], y * m[1][i])) + m[3][i];
  };
  const float first = MulAdd(x, m[0][0], MulAdd(y, m[1][0], z * m[2][0])) + m[3][0];
  const float part = 1 / column(3);
  return Float3{first, column(1), column(2)} * part;
}

Matrix TurnMatrix(const Vector4& turn) {
  const auto [x, y, z, angle] = Float4(turn);
  Matrix matrix = kIdentity;
  if (angle != 0) matrix.Rotate({x, y, z}, angle);
  return matrix;
}

Matrix PlaceMatrix(const Vector3& position, const Vector4& turn, const Vector3& scale) {
  constexpr float kDegree = std::numbers::pi_v<float> / 180, kShortestAxis = 0.001f;
  const Float3 axis{turn.x, turn.y, turn.z};
  Matrix matrix = kIdentity;
  matrix.Translate(position);
  matrix.Rotate(Length(axis) < kShortestAxis ? Float3{0, 0, 1} : axis, turn.w * kDegree);
  matrix.Scale(scale);
  return matrix;
}

void FindTurn(const Matrix& from, const Matrix& to, Vector3* axis, guest::Be<float>* angle) {
  Float3 a[3], b[3];
  float moved[3];  // how far each row goes, squared
  Float3 turn;
  for (int i = 0; i < 3; ++i) {
    a[i] = from.row(i);
    b[i] = to.row(i);
    moved[i] = Dot(a[i] - b[i], a[i] - b[i]);
    turn = turn + Cross(a[i], b[i]);
  }
  // A row that stays where it is lies on the axis.
  const int still = a[2] == b[2] ? 2 : a[1] == b[1] ? 1 : a[0] == b[0] ? 0 : -1;
  const Float3 n = still < 0 ? turn * (1.0f / Length(turn)) : a[still];
  // The row that moves farthest gives the most exact angle.
  const int far = moved[0] > moved[1] && moved[0] > moved[2] ? 0 : moved[1] > moved[2] ? 1 : 2;
  const Float3 u = a[far] - n * Dot(n, a[far]), v = b[far] - n * Dot(n, b[far]);
  *axis = n;
  *angle = AngleBetween(u, v);
}

GUEST_FUNCTION(0x820E5288, Matrix4Multiply);
GUEST_FUNCTION(0x82212228, MatrixMultiplyInto);
GUEST_FUNCTION(0x82212030, MatrixPreMultiply);
GUEST_FUNCTION(0x82212570, Matrix4Transpose);
GUEST_FUNCTION(0x82212B60, Matrix4Transpose);
GUEST_FUNCTION(0x82212B30, MatrixInvert);
GUEST_FUNCTION(0x822125F8, MatrixRotateAxis);
GUEST_FUNCTION(0x82212AF0, MatrixRotateAxisV);
GUEST_FUNCTION(0x82212728, MatrixRotateAxisPost);
GUEST_FUNCTION(0x82212B20, MatrixRotateAxisPostV);
GUEST_FUNCTION(0x82212858, MatrixScale);
GUEST_FUNCTION(0x82212B00, MatrixScaleV);
GUEST_FUNCTION(0x82212B68, MatrixScaleUniform);
GUEST_FUNCTION(0x822128E0, MatrixTranslate);
GUEST_FUNCTION(0x82212B10, MatrixTranslateV);
GUEST_FUNCTION(0x82102098, TransformPointProjective);
GUEST_ALIAS(0x82212B78, FrameRotationAxisAngle, FindTurn);

}  // namespace tavrin
