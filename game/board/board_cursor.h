#pragma once

#include "game/scene/game_object_base.h"

namespace tavrin {

struct BoardBase;
struct ResourceNode;

// The cursor of a board. It pulses on its cell, and points to where the player is about to swap.
struct BoardCursor : Extends<BoardCursor, GameObjectBase> {
  explicit BoardCursor(BoardBase* board);

  RefPtr<ResourceNode> markers[2][3];  // +84: for each look: at rest, left, right
  Be<bool> second_look;                // +108
  Be<bool> shown;                      // +109
  Ptr<BoardBase> board;                // +112: not owned
  Be<double> move_time;                // +120: on the clock of the running program
  Be<int32_t> column, row;             // +128
  Vector3 previous_position;           // +136: before the last move

  // Shows the marker for left (below 0), right (above) or neither.
  void ShowDirection(int32_t direction);
};
GUEST_SIZE(BoardCursor, 152);

// Moves the marker to the cell that the board's cursor is on.
void ShowCursorCell(BoardBase* board);

}  // namespace tavrin
