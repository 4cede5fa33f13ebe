#pragma once

#include "tests/title/maker/drawing.h"

// Parts of the sample title's landscapes, in pixels.
namespace tests {

// Soft light around a disc, or a point.
void DrawLight(Picture& picture, Point centre, float radius, Colour colour, float disc = 0);

// Small dots in the upper part.
void DrawStars(Picture& picture, int count);

// A suit without its stem on a trunk of its own. The place is that of the roots, which the
// next hill has to cover.
void DrawTree(Picture& picture, Suit suit, Point place, float height, Colour colour);

// The area below a line across the picture.
template <class Line>
void DrawHill(Picture& picture, Colour colour, Line line) {
  picture.Fill({0, 380}, {float(picture.width), float(picture.height)}, colour,
               [=](Point p) { return p.y > line(p.x); });
}

}  // namespace tests
