#pragma once

#include "game/board/board_base.h"

namespace tavrin {

// A board's own functions for its slots. Only derived classes call them, in theirs for the same
// slots; everybody else calls the members of the board.
void BoardBaseSetup(BoardBase* board);
void UpdateBoardClearOut(BoardBase* board, float progress);
void BoardSwapSideways(BoardBase* board, bool right, bool follow);
bool CrushAtCursor(BoardBase* board);
void BoardSetScore(BoardBase* board, uint32_t score);
void BoardSetTextAlpha(BoardBase* board, float alpha);
void BoardSetShown(BoardBase* board, bool shown);

// Steps of a frame.
void BoardHandleStickInput(BoardBase* board);
void BoardUpdateSlowMotion(BoardBase* board);
void BoardUpdateRise(BoardBase* board);
// Moves a cell's piece down the rows as it falls, and lets it land or start to fall. Returns how
// many columns it covers.
uint32_t BoardSettleCell(BoardBase* board, uint32_t row, uint32_t column);
// For boards without hands: three or more equal pieces in a line vanish.
void BoardScanLineForRuns(BoardBase* board, Ptr<BoardPiece>* cells, uint32_t count,
                          uint32_t stride);
void FindTopChainLevel(BoardBase* board);
void PulseDangerColumns(BoardBase* board);
void UpdateShownScore(BoardBase* board);

}  // namespace tavrin
