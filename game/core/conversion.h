#pragma once

#include <cstdint>
#include <limits>

// Turns floating-point numbers into whole ones, as the console's processor does: rounded towards
// zero. A number that is too large gives the largest, and NaN the lowest.
namespace tavrin {

template <class T>
constexpr T ToWhole(double value) {
  constexpr double kEnd = -static_cast<double>(std::numeric_limits<T>::min());
  if (!(value > -kEnd)) return std::numeric_limits<T>::min();
  if (value >= kEnd) return std::numeric_limits<T>::max();
  return static_cast<T>(value);
}
constexpr int32_t ToInt(double value) { return ToWhole<int32_t>(value); }

// For smaller and unsigned types: the low bits of a 64-bit number.
template <class T>
constexpr T ToWrapped(double value) {
  return static_cast<T>(ToWhole<int64_t>(value));
}

}  // namespace tavrin
