#include "game/core/weight_curves.h"

#include <cmath>

#include "guest/function.h"

namespace tavrin {
namespace {

constexpr float kNarrowness = 3;

}  // namespace

float BellCurveWeight(float t) {
  const float distance = kNarrowness * (2 * t - 1);
  return std::exp2(-distance * distance);
}

float InversePowerFalloff(float t, float steepness) {
  const float distance = steepness * (2 * t - 1);
  return 1 / std::exp2(distance * distance);
}

GUEST_FUNCTION(0x821DF350, BellCurveWeight);
GUEST_FUNCTION(0x821DF3B0, InversePowerFalloff);

}  // namespace tavrin
