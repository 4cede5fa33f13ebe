#pragma once

#include "game/core/vector3.h"

namespace tavrin {

struct BoardBase;
struct Camera;

// Where a point of the scene appears among the flat texts of the screen.
Float3 ProjectToScreen(const Camera& camera, Float3 point);

// Shows points where they were earned. The number drifts away and ends at the score.
void AddScoreNumber(BoardBase* board, int32_t points, Float3 position);
// Once a frame. Also lets the shown score roll.
void UpdateScoreNumbers(BoardBase* board);

// Pays for several hands at once.
void AwardMultiHandBonus(BoardBase* board);

}  // namespace tavrin
