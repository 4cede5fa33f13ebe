#pragma once

#include "game/core/matrix.h"

namespace tavrin {

struct PlayBoard;

// Upright for the viewer, who looks along y.
inline constexpr Matrix kFacingViewer{{{1, 0, 0, 0}, {0, 0, 1, 0}, {0, -1, 0, 0}, {0, 0, 0, 1}}};

// A goal is a hand that the player has to make in a limited time. PlayBoard::StartGoal sets one.

// Drops the goal, if there is one.
void ClearGoal(PlayBoard* board);
// Shows the goal whose number, times and points were read from a recording, if there is one.
void RestoreGoal(PlayBoard* board);
// Ends the goal, with its points or without.
void PlayBoardGoalCompleted(PlayBoard* board);
void PlayBoardGoalExpired(PlayBoard* board);
void PlayBoardSpawnGoalEffect(PlayBoard* board);

// Called once a frame: put the goal's cards where the theme has them, move its clock, and let it
// tick faster and faster.
void PlaceGoalCards(PlayBoard* board);
void UpdateGoalClock(PlayBoard* board);
void UpdateGoalTick(PlayBoard* board);

}  // namespace tavrin
