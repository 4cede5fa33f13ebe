#pragma once

#include "game/board/board_piece.h"
#include "game/board/hand_goal.h"

namespace tavrin {

struct CardVisual;
struct TextElement;

// A playing card in a cell of a board.
struct Card : Extends<Card, BoardPiece> {
  Card();

  CardValue value{CardValue::kAce, 1};  // +320
  RefPtr<SceneNode> parts;              // +328: the piece's own node
  RefPtr<CardVisual> face;              // +332
  RefPtr<Definition> beat_effect;       // +336
  WeakPtr<GameObject> beat_object;      // +340: the last one it made
  Be<bool> on_beat;                     // +352: it is its suit's turn to pulse
  RefPtr<TextElement> level_label;      // +356: shows its chain level, for developers

  uint8_t GetCode() const;
  // To the next rank or suit, and from the last to the first.
  void CycleRank();
  void CycleSuit();
};
GUEST_SIZE(Card, 360);

}  // namespace tavrin
