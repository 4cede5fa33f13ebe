#include "game/online/leaderboard_view.h"

#include <algorithm>
#include <mutex>

#include "game/engine/frame_worker.h"
#include "game/online/leaderboard_view_rows.h"
#include "game/online/stats_reader.h"
#include "game/scene/text_element.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

using Filter = LeaderboardView::Filter;

constexpr uint32_t kReadingProcessor = 2;
constexpr int32_t kWindow = 100;  // ranks that are read at once
constexpr int32_t kMargin = 25;   // from an end of these, the next ones are read

void SetWindow(LeaderboardView* view, int32_t first) {
  view->first_rank = first;
  view->last_rank = first + kWindow - 1;
}

// Chooses the ranks around the player's own to read, or the top if there is none.
void FindWindow(LeaderboardView* view, StatsReader* reader) {
  uint32_t own_rank = 0;
  if (!reader->friends_only) {
    StatsReaderReadOwnStats(reader);
    own_rank = StatsReaderOwnRank(reader);
  }
  std::scoped_lock lock(view->lock);
  if (view->first_rank != LeaderboardView::kAroundPlayer) return;  // the filter has changed since
  view->cursor = own_rank ? static_cast<int32_t>(own_rank) - 1 : 0;
  SetWindow(view, own_rank <= kWindow / 2 ? 1 : static_cast<int32_t>(own_rank) - kWindow / 2);
}

void Read(LeaderboardView* view) {
  if (StatsReader* const reader = view->readers[view->next_reader].get()) {
    // The lock is free while the service takes its time.
    std::unique_lock lock(view->lock);
    reader->friends_only = view->friends_only;
    reader->board = view->board;
    if (view->first_rank == LeaderboardView::kAroundPlayer) {
      lock.unlock();
      FindWindow(view, reader);
      lock.lock();
    }
    const int32_t first = view->first_rank, last = view->last_rank;
    lock.unlock();
    StatsReaderReadRows(reader, first, last);
    lock.lock();
    std::swap(view->shown_reader, view->next_reader);
  }
  LeaderboardViewRefreshDisplay(view);
}

// The player may have chosen another filter meanwhile.
bool HasToReadAgain(LeaderboardView* view) {
  std::scoped_lock lock(view->reading_lock);
  view->reading = +view->reads_again;
  view->reads_again = false;
  return view->reading;
}

void LeaderboardReadThread(void* parameter) {
  auto* const view = static_cast<LeaderboardView*>(parameter);
  do Read(view);
  while (HasToReadAgain(view));
  ReleaseRef(view);
}

const console::StatsView* GetShownView(const StatsReader* reader) {
  return reader && reader->results ? reader->results->views.get() : nullptr;
}

// Where the next window begins when the cursor comes near an end of this one; 0 to stay.
int32_t NextWindow(int32_t cursor, int32_t first_rank) {
  if (first_rank > 1 && cursor < first_rank + kMargin) return std::max(cursor - kWindow / 2, 1);
  if (cursor >= first_rank + kWindow - kMargin) return std::max(first_rank + kWindow / 2, 1);
  return 0;
}

void LeaderboardViewNoOpA(LeaderboardView*) {}
void LeaderboardViewNoOpB(LeaderboardView*) {}

}  // namespace

LeaderboardView::LeaderboardView() {
  for (RefPtr<StatsReader>& reader : readers) reader = new StatsReader;
  LeaderboardViewBuildDisplay(this);
}

void LeaderboardViewSetBoard(LeaderboardView* view, const console::StatsSpec* board,
                             int32_t friends_only) {
  std::scoped_lock lock(view->lock);
  view->friends_only = friends_only;
  view->board = *board;
  const bool has_column = board->board == console::kMatchBoard;
  view->board.column_count = has_column;
  view->board.columns[0] = has_column ? console::kMatchColumn : 0;
}

void LeaderboardViewSetTitleKey(LeaderboardView* view, const char* key) {
  if (view->layout) view->layout->SetTextByKey(0, key);
}

void LeaderboardViewSetFilter(LeaderboardView* view, Filter filter) {
  std::scoped_lock lock(view->lock);
  view->filter = filter;
  view->friends_only = filter == Filter::kFriends;
  if (filter == Filter::kAroundPlayer) {
    view->first_rank = LeaderboardView::kAroundPlayer;
    return;
  }
  view->cursor = 0;
  SetWindow(view, 1);
}

void LeaderboardViewStartRead(LeaderboardView* view) {
  {
    std::scoped_lock lock(view->reading_lock);
    view->reads_again = +view->reading;
    if (view->reading) return;
    view->reading = true;
  }
  // The thread releases this reference.
  if (AddRefIfLive(view)) {
    if (StartThread(Fn<LeaderboardReadThread>, view, kReadingProcessor, nullptr)) return;
    ReleaseRef(view);
  }
  view->reading = false;
}

void LeaderboardViewCycleFilter(LeaderboardView* view) {
  constexpr int kFilters = 3;
  LeaderboardViewSetFilter(
      view, static_cast<Filter>((static_cast<int32_t>(Filter{view->filter}) + 1) % kFilters));
  LeaderboardViewStartRead(view);
}

void LeaderboardViewJumpToPlayer(LeaderboardView* view) {
  if (view->reading) return;
  {
    std::scoped_lock lock(view->lock);
    view->first_rank = LeaderboardView::kAroundPlayer;
  }
  LeaderboardViewStartRead(view);
}

void LeaderboardViewMoveCursor(LeaderboardView* view, int32_t cursor) {
  std::scoped_lock lock(view->lock);
  const StatsReader* const reader = view->readers[view->shown_reader].get();
  const console::StatsView* const shown = GetShownView(reader);
  if (!shown) return;
  const auto total = static_cast<int32_t>(+shown->total);
  const auto first = static_cast<int32_t>(+reader->first_rank);
  const auto count = static_cast<int32_t>(StatsReaderRowCount(reader));
  cursor = std::min(std::max(cursor, 0), total - 1);
  cursor = std::min(std::max(cursor, first - 1), first + count - 2);
  view->cursor = cursor;
  // Friends are always read all at once, and their first row counts as rank 1.
  const bool stays = view->reading || view->filter == Filter::kFriends;
  if (const int32_t next = stays ? 0 : NextWindow(cursor, first)) {
    SetWindow(view, next);
    LeaderboardViewStartRead(view);
  }
  LeaderboardViewRefreshDisplay(view);
}

uint64_t LeaderboardViewGetSelectedXuid(LeaderboardView* view) {
  std::scoped_lock lock(view->lock);
  const LeaderboardRow* const row = GetShownRow(view, view->cursor + 1);
  return row ? +row->stats->player : 0;
}

GUEST_ALIAS(0x8210E9D0, LeaderboardViewConstruct, guest::Construct<LeaderboardView>);
GUEST_ALIAS(0x8210D7F0, LeaderboardViewDestruct, guest::Destruct<LeaderboardView>);
GUEST_ALIAS(0x8210DF00, LeaderboardViewDelete, guest::Delete<LeaderboardView>);
GUEST_ALIAS(0x8210CF28, LeaderboardViewSetStatsView, LeaderboardViewSetBoard);
GUEST_FUNCTION(0x8210CF90, LeaderboardViewSetFilter);
GUEST_FUNCTION(0x8210D6A8, LeaderboardViewSetTitleKey);
GUEST_FUNCTION(0x8210D6C0, LeaderboardViewNoOpA);
GUEST_FUNCTION(0x8210D6C8, LeaderboardViewGetSelectedXuid);
GUEST_FUNCTION(0x8210DEF8, LeaderboardViewNoOpB);
GUEST_FUNCTION(0x8210DAA8, LeaderboardReadThread);
GUEST_FUNCTION(0x8210DC18, LeaderboardViewStartRead);
GUEST_FUNCTION(0x8210DC80, LeaderboardViewMoveCursor);
GUEST_FUNCTION(0x8210DE10, LeaderboardViewCycleFilter);
GUEST_FUNCTION(0x8210DEE0, LeaderboardViewJumpToPlayer);
GUEST_TABLE(LeaderboardView, 0x82007100);

}  // namespace tavrin
