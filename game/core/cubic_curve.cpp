#include "game/core/cubic_curve.h"

#include "game/core/vector3.h"
#include "guest/function.h"

namespace tavrin {

float EvalCubic(const CubicCurve& curve, float t) {
  return MulAdd(MulAdd(MulAdd(curve.a, t, curve.b), t, curve.c), t, curve.d);
}

CubicCurve* BuildScalarHermiteCurve(CubicCurve* curve, const guest::Be<float>* start,
                                    const guest::Be<float>* start_slope,
                                    const guest::Be<float>* end,
                                    const guest::Be<float>* end_slope) {
  const float p0 = *start, t0 = *start_slope, p1 = *end, t1 = *end_slope;
  const float rise = MulAdd(3, p1, -(3 * p0));
  const float b = -MulAdd(2, t0, -rise) - t1;
  *curve = {p1 - b - t0 - p0, b, t0, p0, 0};
  MeasureScalarCubic(curve, 100);
  return curve;
}

void MeasureScalarCubic(CubicCurve* curve, int32_t samples) {
  const float start = EvalCubic(*curve, 0);
  float sum = 0;
  for (int32_t i = 1; i < samples; ++i) {
    const float t = static_cast<float>(i) / static_cast<float>(samples - 1);
    sum += std::abs(EvalCubic(*curve, t) - start);
  }
  curve->deviation = sum;
}

float EvalSmoothCurve(float t) { return MulAdd(-2, t, 3) * t * t; }

float EvalSmoothCurveMirrored(float t) {
  return EvalSmoothCurve(t < 0.5f ? 2 * t : MulAdd(-2, t - 0.5f, 1));
}

GUEST_FUNCTION(0x82212968, BuildScalarHermiteCurve);
GUEST_ALIAS(0x82102840, BuildCubicCurve, BuildScalarHermiteCurve);
GUEST_FUNCTION(0x82101EC8, MeasureScalarCubic);
GUEST_FUNCTION(0x82212A10, EvalSmoothCurve);
GUEST_FUNCTION(0x82212AB8, EvalSmoothCurveMirrored);

}  // namespace tavrin
