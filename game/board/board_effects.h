#pragma once

#include "game/board/board_base.h"
#include "game/scene/game_object.h"

// Effects that a board plays.
namespace tavrin {

// One that lives on its own; nothing without a definition.
void PlayEffect(const RefPtr<Definition>& definition, Float3 position);
// Ends one that the board holds, if there is any, and lets go of it.
void EndEffect(RefPtr<GameObject>* effect);

void SpawnCursorEffect(BoardBase* board);
void SpawnCursorMoveEffect(BoardBase* board);
// The mark beside a board that shows whether a puzzle has crushes left.
void HidePuzzleMark(BoardBase* board);
// Where a piece has landed.
void SpawnLandingEffect(BoardBase* board, const Vector3* position);

}  // namespace tavrin
