#pragma once

#include <cstdint>

#include "game/core/title.h"

namespace tavrin {

// The size of the picture that the game draws, in pixels.
int32_t GetScreenWidth();
int32_t GetScreenHeight();
float GetScreenAspect();  // width by height

// A size given as a part of the screen's height, in whole pixels; and what part these are.
int32_t ScreenFractionToPixels(float fraction);
float ScreenSnapToPixelRows(float fraction);

// Files give places and sizes in pixels of a picture 720 lines high. The game counts in heights of
// the picture, and this is one line. The title has a more exact number for widths.
inline constexpr title::Float kPixel{0x82010248};
inline constexpr title::Double kPixelX{0x8201FDD0};

// Called when the graphics start.
void SetScreenSize(int32_t width, int32_t height);

}  // namespace tavrin
