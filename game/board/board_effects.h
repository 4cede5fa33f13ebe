#pragma once

#include "game/board/board_base.h"
#include "game/scene/game_object.h"

// Effects that a board plays.
namespace tavrin {

// Finds the definitions of a board by their names.
template <class Board>
struct EffectName {
  RefPtr<Definition> Board::*field;
  title::Text name;
};
template <class Board, size_t N>
void FindEffects(Board* board, const EffectName<Board> (&names)[N]) {
  for (const auto& [field, name] : names) board->*field = FindDefinition(name);
}
template <size_t N>
void FindEffects(RefPtr<Definition> (&fields)[N], const title::Text (&names)[N]) {
  for (size_t i = 0; i < N; ++i) fields[i] = FindDefinition(names[i]);
}

// Like PlayEffect, but only shows what every game object can: no particles, no shaking, no repeated
// sound.
void PlayPlainEffect(const RefPtr<Definition>& definition, Float3 position);
// Ends an effect that the board holds, if there is one, and drops it.
void EndEffect(RefPtr<GameObject>* effect);

void SpawnCursorEffect(BoardBase* board);
void SpawnCursorMoveEffect(BoardBase* board);
// The mark beside a board that shows whether a puzzle has crushes left.
void HidePuzzleMark(BoardBase* board);
// Where a piece has landed.
void SpawnLandingEffect(BoardBase* board, const Vector3& position);

}  // namespace tavrin
