#pragma once

#include "console/statistics.h"
#include "game/core/ref_counted_object.h"
#include "game/core/vector.h"
#include "guest/lock.h"

namespace tavrin {

struct Layout;
struct SceneNode;
struct StatsReader;
struct TextElement;

// Shows ten rows of a leaderboard around the player's cursor. It reads a hundred at a time, on its
// own thread, into one of its two readers while it shows the other.
struct LeaderboardView : Extends<LeaderboardView, RefCountedObject> {
  static constexpr int kRows = 10;
  static constexpr int32_t kAroundPlayer = -1;  // as the first rank

  enum class Filter : int32_t { kFriends, kAroundPlayer, kTop };

  LeaderboardView();

  Be<float> scroll;  // +48: its fraction is the part of a row that is scrolled away
  Be<double> unused_56;
  Atomic<int32_t> cursor;          // +64: rank - 1
  RefPtr<StatsReader> readers[2];  // +68
  guest::CriticalSection lock;     // +76: for the readers' roles, and what is shown and wanted
  Be<int32_t> shown_reader, next_reader = 1;  // +104
  Atomic<bool> reading;                       // +112
  guest::CriticalSection reading_lock;        // +116: taken after the other one
  Be<Filter> filter;                          // +144
  RefPtr<Layout> layout;                      // +148
  RefPtr<RefCountedObject> unused_152;
  RefPtr<SceneNode> root;             // +156
  RefPtr<TextElement> ranks[kRows];   // +160
  RefPtr<TextElement> names[kRows];   // +200
  RefPtr<TextElement> scores[kRows];  // +240
  RefPtr<TextElement> notice;         // +280: why there are no rows
  Be<int32_t> friends_only = 1;       // +284: of the next read
  console::StatsSpec board;           // +288
  Be<bool> reads_again;               // +424: more was asked for while it was reading
  Be<int32_t> first_rank = kAroundPlayer, last_rank = 100;  // +428: of the next read
  Be<uint32_t> padding_436;

  // Before the first read.
  void SetBoard(const console::StatsSpec& board, int32_t friends_only);
  void SetTitle(const char* key);

  // These don't wait for the result. If the view is already reading, it reads again afterwards,
  // except that JumpToPlayer does nothing.
  void StartRead();
  void CycleFilter();
  void JumpToPlayer();

  // Only sets what the next read is for.
  void SetFilter(Filter filter);
  // Moves the cursor as far as there are rows, and reads more when it comes near their end.
  void MoveCursor(int32_t cursor);
  // The player at the cursor, or 0.
  uint64_t GetSelectedPlayer();
};
GUEST_SIZE(LeaderboardView, 440);

}  // namespace tavrin
