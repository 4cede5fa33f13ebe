#include "game/core/matrix.h"

#include <immintrin.h>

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

}  // namespace

void Matrix4Multiply(Matrix* out, const Matrix* a, const Matrix* b) {
  const __m256 left[] = {LoadTwo(b->m[0]), LoadTwo(b->m[2])};
  const __m256 right[] = {LoadTwice(a->m[0]), LoadTwice(a->m[1]), LoadTwice(a->m[2]),
                          LoadTwice(a->m[3])};
  for (int i : {0, 1}) {
    __m256 sum = _mm256_mul_ps(_mm256_permute_ps(left[i], 0x00), right[0]);
    sum = _mm256_fmadd_ps(_mm256_permute_ps(left[i], 0x55), right[1], sum);
    sum = _mm256_fmadd_ps(_mm256_permute_ps(left[i], 0xAA), right[2], sum);
    sum = _mm256_fmadd_ps(_mm256_permute_ps(left[i], 0xFF), right[3], sum);
    StoreTwo(out->m[2 * i], sum);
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
