#pragma once

#include <algorithm>

#include "game/core/title.h"
#include "game/core/vector3.h"
#include "game/engine/display_size.h"

// Turns the values of settings and configuration into those that the game works with.
namespace tavrin {

inline void FromPixel(Be<float>& value) { value *= kPixel; }
inline void FromPixel(Vector2& value) { value = value * kPixel; }
inline void FromPixel(Vector3& value) { value = value * kPixel; }
template <class... T>
void FromPixels(T&... values) {
  (FromPixel(values), ...);
}

// Pieces never fall upwards, and never stand still.
inline void PointDown(Be<float>* gravity) {
  constexpr title::Float kWeakest{0x82011718};
  if (*gravity > 0.0f) *gravity = -*gravity;
  if (*gravity > kWeakest) *gravity = kWeakest;
}

}  // namespace tavrin
