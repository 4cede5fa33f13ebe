#pragma once

#include <cstdint>

namespace tavrin {

// Of the picture that the game draws, in pixels.
int32_t GetScreenWidth();
int32_t GetScreenHeight();
float GetScreenAspect();  // width by height

// A size given as a part of the screen's height, in whole pixels; and what part these are.
int32_t ScreenFractionToPixels(float fraction);
float ScreenSnapToPixelRows(float fraction);

// By the graphics start-up.
void SetScreenSize(int32_t width, int32_t height);

}  // namespace tavrin
