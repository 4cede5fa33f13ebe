#pragma once

#include "game/board/board_snapshot.h"
#include "game/core/vector.h"

namespace tavrin {

// The positions that a puzzle went through, for the player to step back to.
struct BoardHistory {
  Vector<Ptr<BoardSnapshot>> positions;  // owned
  Be<int32_t> current;                   // the one on the field

  BoardHistory() = default;
  BoardHistory(const BoardHistory&) = delete;
  ~BoardHistory() { Clear(); }

  // Notes the position on the field once the cards have settled.
  void Note(const BoardSnapshot& position);
  // Makes it the newest one, in place of those that the player has undone.
  void Add(const BoardSnapshot& position);
  void Clear();

  int32_t Count() const { return static_cast<int32_t>(positions.size()); }
};
GUEST_SIZE(BoardHistory, 20);

}  // namespace tavrin
