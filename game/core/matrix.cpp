#include "game/core/matrix.h"

#include <immintrin.h>

#include "guest/function.h"

namespace tavrin {
namespace {

// Swaps the bytes of four floats at once.
__m128i Swap(__m128i bits) {
  const __m128i order = _mm_set_epi8(12, 13, 14, 15, 8, 9, 10, 11, 4, 5, 6, 7, 0, 1, 2, 3);
  return _mm_shuffle_epi8(bits, order);
}
__m128 Load(const guest::Be<float>* row) {
  return _mm_castsi128_ps(Swap(_mm_loadu_si128(reinterpret_cast<const __m128i*>(row))));
}
void Store(guest::Be<float>* row, __m128 value) {
  _mm_storeu_si128(reinterpret_cast<__m128i*>(row), Swap(_mm_castps_si128(value)));
}

}  // namespace

void Matrix4Multiply(Matrix* out, const Matrix* a, const Matrix* b) {
  __m128 left[4], right[4];
  for (int i = 0; i < 4; ++i) {
    left[i] = Load(b->m[i]);
    right[i] = Load(a->m[i]);
  }
  for (int i = 0; i < 4; ++i) {
    __m128 sum = _mm_mul_ps(_mm_permute_ps(left[i], 0x00), right[0]);
    sum = _mm_fmadd_ps(_mm_permute_ps(left[i], 0x55), right[1], sum);
    sum = _mm_fmadd_ps(_mm_permute_ps(left[i], 0xAA), right[2], sum);
    sum = _mm_fmadd_ps(_mm_permute_ps(left[i], 0xFF), right[3], sum);
    Store(out->m[i], sum);
  }
}

Matrix Transposed(const Matrix& matrix) {
  Matrix result;
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column) result.m[column][row] = matrix.m[row][column];
  return result;
}

GUEST_FUNCTION(0x820E5288, Matrix4Multiply);

}  // namespace tavrin
