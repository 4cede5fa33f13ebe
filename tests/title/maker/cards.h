#pragma once

#include "tests/title/maker/drawing.h"

namespace tests {

// A card is 5 wide and 7 high, and points count from its middle. The rank is A, K, Q, J or T.
Colour PaintCard(Point p, char rank, Suit suit);

}  // namespace tests
