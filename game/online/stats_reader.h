#pragma once

#include "console/statistics.h"
#include "game/core/ref_counted_object.h"
#include "game/core/text.h"
#include "game/core/vector.h"

namespace tavrin {

// How one row of a leaderboard is shown.
struct LeaderboardRow {
  Ptr<const console::StatsRow> stats;  // null before the first read
  Text<16> score, rank;                // +4
  Vector<Text<16>> columns;            // +36
};
GUEST_SIZE(LeaderboardRow, 52);

// Reads a leaderboard: a part of it, or the rows of the player and friends. It does so at once, so
// nobody may look at it meanwhile.
struct StatsReader : Extends<StatsReader, RefCountedObject> {
  static constexpr uint32_t kMaxRows = 102;
  static constexpr uint32_t kNoRank = 0xFFFFFFFF;  // of friends who aren't on the board

  ~StatsReader();

  Be<int32_t> friends_only;              // +48: 1 or 0
  Be<uint32_t> row_count;                // +52: with those who have no rank
  Be<uint32_t> capacity, own_capacity;   // +56: of the two buffers
  Ptr<console::StatsResults> results;    // +64: owned
  Ptr<console::StatsResults> own_stats;  // +68: owned; the player's own row
  Be<uint32_t> first_rank;               // +72: of row 0
  Be<uint32_t> unused_76[2];
  console::StatsSpec board;  // +84: what to read
  Be<bool> unused_220;
  LeaderboardRow rows[kMaxRows];  // +224
};
GUEST_SIZE(StatsReader, 5528);

// Reads the rows between two ranks, or friends. Afterwards there are as many as could be read.
void StatsReaderReadRows(StatsReader* reader, uint32_t first_rank, uint32_t last_rank);
// Only the player's own row.
void StatsReaderReadOwnStats(StatsReader* reader);

// Rows to show.
uint32_t StatsReaderRowCount(const StatsReader* reader);
// By rank; of friends, by their order.
LeaderboardRow* StatsReaderRowAt(StatsReader* reader, uint32_t rank);
// From the last read of the player's own row: 0 for none on the board.
uint32_t StatsReaderOwnRank(const StatsReader* reader);
// Null when the row has no such column.
const console::StatsColumn* StatsRowFindColumn(const LeaderboardRow* row, uint16_t column);

}  // namespace tavrin
