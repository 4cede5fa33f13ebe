#pragma once

#include "game/board/play_board.h"

namespace tavrin {

// Notes the position of a puzzle once it has settled.
void RecordBoardHistory(PlayBoard* board);
void ClearBoardHistory(PlayBoard* board);

// While a board is frozen, its player can change the cards and save the position to a file. For
// developers.
void HandleBoardEditorInput(PlayBoard* board);

}  // namespace tavrin
