#pragma once

#include "game/board/play_board.h"

namespace tavrin {

// Notes the position of a puzzle once it has settled.
void RecordBoardHistory(PlayBoard* board);
void ClearBoardHistory(PlayBoard* board);

// For developers: while a board is frozen, the pad changes its cards and saves the position to a
// file.
void HandleBoardEditorInput(PlayBoard* board);

}  // namespace tavrin
