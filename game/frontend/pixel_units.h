#pragma once

#include <algorithm>

#include "game/core/title.h"
#include "game/core/vector3.h"

// Settings and configuration give places and sizes in pixels of a picture 720 lines high. The game
// counts in picture heights.
namespace tavrin {

inline constexpr title::Float kPixel{0x82010248};
inline constexpr title::Double kPixelX{0x8201FDD0};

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
