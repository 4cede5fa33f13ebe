#pragma once

#include <cstdint>

namespace tavrin {

// A number to a whole power, which may be negative. Rounds after every product.
float FloatPowInt(float x, int32_t n);

// The smallest power of two that isn't below a number; 2^31 if the number is larger than that.
uint32_t RoundUpToPower(uint32_t n);

}  // namespace tavrin
