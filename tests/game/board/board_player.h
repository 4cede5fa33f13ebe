#pragma once

#include "tests/game/board/board_in_play.h"

namespace tests {

// Plays on for a tenth of a second: looks for a card that makes a hand when it changes places with
// its right neighbour, and presses the next button for that. Moves any card when there is none.
void PlayOn(BoardInPlay* game);

}  // namespace tests
