#pragma once

#include "game/core/matrix.h"

namespace tavrin {

struct PlayBoard;

// Upright for the viewer, who looks along y.
inline constexpr Matrix kFacingViewer{{{1, 0, 0, 0}, {0, 0, 1, 0}, {0, -1, 0, 0}, {0, 0, 0, 1}}};

// A hand that the player is asked for in a limited time; PlayBoardStartGoal begins it.

// There is none, from now on.
void ClearGoal(PlayBoard* board);
// Shows the one whose number, times and points were read from a recording, or none.
void RestoreGoal(PlayBoard* board);
// Ends it: with its points, or without.
void PlayBoardGoalCompleted(PlayBoard* board);
void PlayBoardGoalExpired(PlayBoard* board);
void PlayBoardSpawnGoalEffect(PlayBoard* board);

// Once a frame: its clock, and a sound that grows faster.
void UpdateGoalTimerNode(PlayBoard* board);
void PlayBoardUpdateGoalSignal(PlayBoard* board);

}  // namespace tavrin
