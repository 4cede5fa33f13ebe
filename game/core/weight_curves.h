#pragma once

namespace tavrin {

// A hill over t from 0 to 1: 1 in the middle, near 0 at both ends.
float BellCurveWeight(float t);
// The same with a flat top; the larger `steepness` is, the steeper the edges.
float InversePowerFalloff(float t, float steepness);

}  // namespace tavrin
