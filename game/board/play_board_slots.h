#pragma once

#include "game/board/play_board.h"

// Functions of a play board's virtual table that have files of their own.
namespace tavrin {

struct ReplayRecorder;

void PlayBoardStartGame(PlayBoard* board);
void PlayBoardApplyTheme(PlayBoard* board, ThemeRecord* theme);
void PlayBoardUpdate(PlayBoard* board, uint32_t frame);
// The part of PlayBoardUpdate that all boards share.
void UpdateBoardFrame(BoardBase* board);
void BreakFirstRowHands(PlayBoard* board);
// For developers: while a board is frozen, the pad changes its cards and saves the position to a
// file.
void HandleBoardEditorInput(PlayBoard* board);

// Has the input component run this recording with each frame, or none if null.
void BindBoardRecording(ReplayRecorder* recorder);
// Before the board's recording goes. The input may already be recording another board.
void UnbindBoardRecording(const PlayBoard* board);

}  // namespace tavrin
