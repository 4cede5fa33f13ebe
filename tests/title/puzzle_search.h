#pragma once

#include <vector>

#include "game/board/board_snapshot.h"

namespace tests {

// A card, or a gap, changes places with what lies to its right.
struct PuzzleSwap {
  int row, column;
};

// The fewest swaps that clear a puzzle, and of such ways the one that ends with the longest chain.
// Empty when there is none. All ways are tried, so nothing shorter is possible for anyone who waits
// after each swap until the cards lie still, and crushes none.
std::vector<PuzzleSwap> SolvePuzzle(const tavrin::BoardSnapshot& puzzle);

}  // namespace tests
