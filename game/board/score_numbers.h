#pragma once

#include "game/core/vector3.h"

namespace tavrin {

struct BoardBase;
struct Camera;

// Where a point of the scene appears on the screen, in the coordinates of its texts.
Float3 ProjectToScreen(const Camera& camera, Float3 point);

// Shows points where they were earned. The number drifts away and flies to the score.
void AddScoreNumber(BoardBase* board, int32_t points, Float3 position);
// Moves the numbers once a frame, and lets the shown score roll.
void UpdateScoreNumbers(BoardBase* board);

// Pays a bonus for several hands at once.
void AwardMultiHandBonus(BoardBase* board);

}  // namespace tavrin
