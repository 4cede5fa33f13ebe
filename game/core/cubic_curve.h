#pragma once

#include "guest/scalar.h"

namespace tavrin {

// A cubic of one value: ((a t + b) t + c) t + d.
struct CubicCurve {
  guest::Be<float> a, b, c, d;
  guest::Be<float> deviation;  // +16: sum of the distances of its samples from the start value
};
GUEST_SIZE(CubicCurve, 20);

float EvalCubic(const CubicCurve& curve, float t);

// The curve that runs from a value at 0 to another at 1 with given slopes there.
CubicCurve* BuildScalarHermiteCurve(CubicCurve* curve, const guest::Be<float>* start,
                                    const guest::Be<float>* start_slope,
                                    const guest::Be<float>* end, const guest::Be<float>* end_slope);
// Measures how far the curve strays from its start value, at the given number of samples.
void MeasureScalarCubic(CubicCurve* curve, int32_t samples);

// The game's one easing curve: from 0 to 1 with a gentle start and end, for t from 0 to 1. Goes on
// as a cubic outside.
float EvalSmoothCurve(float t);
// Up for the first half of the time, and down again.
float EvalSmoothCurveMirrored(float t);

}  // namespace tavrin
