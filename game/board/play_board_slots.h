#pragma once

#include "game/board/play_board.h"

// What stands in a play board's virtual table and has a file of its own.
namespace tavrin {

struct ReplayRecorder;

void PlayBoardStartGame(PlayBoard* board);
void PlayBoardApplyTheme(PlayBoard* board, ThemeRecord* theme);
void PlayBoardUpdate(PlayBoard* board, uint32_t frame);
// The part of that which all boards have.
void PlayBoardFrameUpdate(BoardBase* board);
void BreakFirstRowHands(PlayBoard* board);

// Lets the input component run a recording with each frame, or none.
void BindBoardRecording(ReplayRecorder* recorder);

}  // namespace tavrin
