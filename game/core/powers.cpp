#include "game/core/powers.h"

#include <algorithm>
#include <bit>

#include "guest/function.h"

namespace tavrin {

float FloatPowInt(float x, int32_t n) {
  float result = 1;
  for (uint32_t rest = n < 0 ? -static_cast<uint32_t>(n) : n; rest; rest >>= 1, x *= x)
    if (rest & 1) result *= x;
  return n < 0 ? 1 / result : result;
}

uint32_t RoundUpToPower(uint32_t n) { return std::bit_ceil(std::min(n, 1u << 31)); }

GUEST_FUNCTION(0x82205010, FloatPowInt);
GUEST_FUNCTION(0x82206160, RoundUpToPower);

}  // namespace tavrin
