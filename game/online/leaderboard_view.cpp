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
    reader->ReadOwnRow();
    own_rank = reader->GetOwnRank();
  }
  std::scoped_lock guard(view->lock);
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
    reader->ReadRows(first, last);
    lock.lock();
    std::swap(view->shown_reader, view->next_reader);
  }
  LeaderboardViewRefreshDisplay(view);
}

// The player may have chosen another filter meanwhile.
bool HasToReadAgain(LeaderboardView* view) {
  std::scoped_lock guard(view->reading_lock);
  view->reading = +view->reads_again;
  view->reads_again = false;
  return view->reading;
}

void LeaderboardReadThread(void* parameter) {
  const RefPtr<LeaderboardView> view = static_cast<LeaderboardView*>(parameter);
  do Read(view.get());
  while (HasToReadAgain(view.get()));
}
// Takes over the reference that was taken for it.
void ReadAndRelease(void* parameter) {
  LeaderboardReadThread(parameter);
  ReleaseRef(static_cast<LeaderboardView*>(parameter));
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

void LeaderboardView::SetBoard(const console::StatsSpec& board, int32_t friends_only) {
  std::scoped_lock guard(lock);
  this->friends_only = friends_only;
  this->board = board;
  const bool has_column = board.board == console::kMatchBoard;
  this->board.column_count = has_column;
  this->board.columns[0] = has_column ? console::kMatchColumn : 0;
}

void LeaderboardView::SetTitle(const char* key) {
  if (layout) layout->SetTextByKey(0, key);
}

void LeaderboardView::SetFilter(Filter filter) {
  std::scoped_lock guard(lock);
  this->filter = filter;
  friends_only = filter == Filter::kFriends;
  if (filter == Filter::kAroundPlayer) {
    first_rank = kAroundPlayer;
    return;
  }
  cursor = 0;
  SetWindow(this, 1);
}

void LeaderboardView::StartRead() {
  {
    std::scoped_lock guard(reading_lock);
    reads_again = +reading;
    if (reading) return;
    reading = true;
  }
  // The thread releases this reference.
  if (AddRefIfLive(this)) {
    if (StartThread(Fn<ReadAndRelease>, this, kReadingProcessor, nullptr)) return;
    ReleaseRef(this);
  }
  reading = false;
}

void LeaderboardView::CycleFilter() {
  constexpr int kFilters = 3;
  SetFilter(static_cast<Filter>((static_cast<int32_t>(Filter{filter}) + 1) % kFilters));
  StartRead();
}

void LeaderboardView::JumpToPlayer() {
  if (reading) return;
  {
    std::scoped_lock guard(lock);
    first_rank = kAroundPlayer;
  }
  StartRead();
}

void LeaderboardView::MoveCursor(int32_t cursor) {
  std::scoped_lock guard(lock);
  const StatsReader* const reader = readers[shown_reader].get();
  const console::StatsView* const shown = GetShownView(reader);
  if (!shown) return;
  const auto total = static_cast<int32_t>(+shown->total);
  const auto first = static_cast<int32_t>(+reader->first_rank);
  const auto count = static_cast<int32_t>(reader->CountRows());
  cursor = std::min(std::max(cursor, 0), total - 1);
  cursor = std::min(std::max(cursor, first - 1), first + count - 2);
  this->cursor = cursor;
  // Friends are always read all at once, and their first row counts as rank 1.
  const bool stays = reading || filter == Filter::kFriends;
  if (const int32_t next = stays ? 0 : NextWindow(cursor, first)) {
    SetWindow(this, next);
    StartRead();
  }
  LeaderboardViewRefreshDisplay(this);
}

uint64_t LeaderboardView::GetSelectedPlayer() {
  std::scoped_lock guard(lock);
  const LeaderboardRow* const row = GetShownRow(this, cursor + 1);
  return row ? +row->stats->player : 0;
}

GUEST_ALIAS(0x8210E9D0, LeaderboardViewConstruct, guest::Construct<LeaderboardView>);
GUEST_ALIAS(0x8210D7F0, LeaderboardViewDestruct, guest::Destruct<LeaderboardView>);
GUEST_ALIAS(0x8210DF00, LeaderboardViewDelete, guest::Delete<LeaderboardView>);
GUEST_ALIAS(0x8210CF28, LeaderboardViewSetStatsView, LeaderboardView::SetBoard);
GUEST_ALIAS(0x8210CF90, LeaderboardViewSetFilter, LeaderboardView::SetFilter);
GUEST_ALIAS(0x8210D6A8, LeaderboardViewSetTitleKey, LeaderboardView::SetTitle);
GUEST_FUNCTION(0x8210D6C0, LeaderboardViewNoOpA);
GUEST_ALIAS(0x8210D6C8, LeaderboardViewGetSelectedXuid, LeaderboardView::GetSelectedPlayer);
GUEST_FUNCTION(0x8210DEF8, LeaderboardViewNoOpB);
GUEST_FUNCTION(0x8210DAA8, LeaderboardReadThread);
GUEST_ALIAS(0x8210DC18, LeaderboardViewStartRead, LeaderboardView::StartRead);
GUEST_ALIAS(0x8210DC80, LeaderboardViewMoveCursor, LeaderboardView::MoveCursor);
GUEST_ALIAS(0x8210DE10, LeaderboardViewCycleFilter, LeaderboardView::CycleFilter);
GUEST_ALIAS(0x8210DEE0, LeaderboardViewJumpToPlayer, LeaderboardView::JumpToPlayer);
GUEST_TABLE(LeaderboardView, 0x82007100);

}  // namespace tavrin
