#pragma once

#include "console/statistics.h"
#include "game/core/ref_counted_object.h"
#include "game/core/text.h"
#include "game/core/vector.h"

namespace tavrin {

// The texts of one row of a leaderboard.
struct LeaderboardRow {
  Ptr<const console::StatsRow> stats;  // null before the first read
  Text<16> score, rank;                // +4
  Vector<Text<16>> columns;            // +36

  // Null when the row has no such column.
  const console::StatsColumn* FindColumn(uint16_t column) const;
};
GUEST_SIZE(LeaderboardRow, 52);

// Reads a part of a leaderboard, or the rows of the player and friends. Reading blocks the caller,
// and no other thread may use the reader meanwhile.
struct StatsReader : Extends<StatsReader, RefCountedObject> {
  static constexpr uint32_t kMaxRows = 102;
  static constexpr uint32_t kNoRank = 0xFFFFFFFF;  // for friends who aren't on the board

  ~StatsReader();

  Be<int32_t> friends_only;              // +48: 1 or 0
  Be<uint32_t> row_count;                // +52: including players without a rank
  Be<uint32_t> capacity, own_capacity;   // +56: of the two buffers
  Ptr<console::StatsResults> results;    // +64: owned
  Ptr<console::StatsResults> own_stats;  // +68: owned; the player's own row
  Be<uint32_t> first_rank;               // +72: of row 0
  Be<uint32_t> unused_76[2];
  console::StatsSpec board;  // +84: what to read
  Be<bool> unused_220;
  LeaderboardRow rows[kMaxRows];  // +224

  // Reads the rows between two ranks, or the friends' rows. There may be fewer than asked for.
  void ReadRows(uint32_t first_rank, uint32_t last_rank);
  // Only the player's own row.
  void ReadOwnRow();

  // How many rows there are to show.
  uint32_t CountRows() const;
  // By rank, or for friends by their order, from 1.
  LeaderboardRow* GetRow(uint32_t rank);
  // The rank in the player's own row when that was last read; 0 if the board has none.
  uint32_t GetOwnRank() const;
};
GUEST_SIZE(StatsReader, 5528);

}  // namespace tavrin
