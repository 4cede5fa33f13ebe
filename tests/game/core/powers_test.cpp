#include "game/core/powers.h"

#include <gtest/gtest.h>

namespace tavrin {
namespace {

TEST(Powers, AreWhole) {
  EXPECT_EQ(FloatPowInt(3, 0), 1);
  EXPECT_EQ(FloatPowInt(-3, 5), -243);
  EXPECT_EQ(FloatPowInt(4, -3), 1.0f / 64);
  EXPECT_EQ(FloatPowInt(2, INT32_MIN), 0);

  constexpr uint32_t kRounded[][2] = {{0, 1}, {1, 1}, {5, 8}, {256, 256}, {~0u, 1u << 31}};
  for (const auto& [number, power] : kRounded) EXPECT_EQ(RoundUpToPower(number), power) << number;
}

}  // namespace
}  // namespace tavrin
