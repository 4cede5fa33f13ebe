#pragma once

#include "game/board/hand_finder.h"
#include "game/board/play_board.h"

namespace tavrin {

// Finds the hands of a line of cells and scores them.
void DetectHandsInLine(PlayBoard* board, Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride);
// Pays for hands of a frame that touch each other.
void ScoreLinkedHands(PlayBoard* board);

// Shows the level of a chain.
void ShowChainPopup(PlayBoard* board, uint32_t chain_level);
// Shows an amount as chips, in the parts of an effect that are made for that.
void ShowAsChips(PlayBoard* board, int32_t amount, GameObject* effect);

}  // namespace tavrin
