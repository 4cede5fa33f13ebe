#pragma once

#include "game/scene/game_object_base.h"

namespace tavrin {

struct BoardBase;
struct ResourceNode;

// The cursor of a board. Its marker tells which way the player pushes.
struct BoardSceneObject : Extends<BoardSceneObject, GameObjectBase> {
  // One look of the cursor.
  struct Markers {
    RefPtr<ResourceNode> idle, left, right;
  };

  explicit BoardSceneObject(BoardBase* board);

  Markers markers[2];       // +84
  Be<bool> second_markers;  // +108: in use instead of the first
  Be<bool> shown;           // +109
  Ptr<BoardBase> board;     // +112: not owned
  Be<double> move_time;     // +120
  Be<int32_t> column, row;  // +128
  Vector3 move_start;       // +136: where it was before
  Be<uint32_t> padding_148;
};
GUEST_SIZE(BoardSceneObject, 152);
GUEST_OFFSET(BoardSceneObject, board, 112);
GUEST_OFFSET(BoardSceneObject, move_start, 136);

// Sends it to a cell.
void SetEntityValueTimed(BoardSceneObject* cursor, int32_t row, int32_t column);
// Below zero for left, above for right.
void BoardSceneObjectShowDirection(BoardSceneObject* cursor, int32_t direction);

}  // namespace tavrin
