#include "game/online/stats_reader.h"

#include <algorithm>

#include "console/format.h"
#include "console/title.h"
#include "game/core/field.h"
#include "game/core/number_text.h"
#include "game/engine/active_user.h"
#include "game/profile/player_record.h"

namespace tavrin {
namespace {

using console::StatsColumn;
using console::StatsResults;
using console::StatsRow;
using console::StatsView;
using console::ValueType;

constexpr title::Text kInteger{0x82002640}, kNumber{0x82006E70}, kNoRankText{0x82006E74};

// Only one board is asked for, so the first view is the only one.
const StatsView* GetView(const StatsResults* results) {
  return results ? results->views.get() : nullptr;
}

void Reserve(Ptr<StatsResults>* buffer, Be<uint32_t>* capacity, uint32_t size) {
  if (size <= *capacity) return;
  TrackedDelete(*buffer);
  *buffer = static_cast<StatsResults*>(TrackedNew(size));
  *capacity = *buffer ? size : 0;
  if (*buffer) **buffer = {};  // until there is an answer
}
void StatsReaderReserveBuffer(StatsReader* reader, uint32_t size) {
  Reserve(&reader->results, &reader->capacity, size);
}

Text<16> FormatColumn(const StatsColumn& column) {
  Text<16> text;
  switch (column.value.type) {
    case ValueType::kInt32:
      console::Format(text, kInteger, column.value.int32);
      break;
    case ValueType::kInt64:
      console::Format(text, kInteger, column.value.int64);
      break;
    case ValueType::kDouble:
      console::Format(text, kNumber, column.value.float64);
      break;
    case ValueType::kFloat:
      console::Format(text, kNumber, column.value.float32);
      break;
    default:
      break;
  }
  return text;
}

// The score is a board's single column, or the rating if there are more or none.
void LeaderboardRowFormat(LeaderboardRow* row, const StatsRow* stats) {
  row->stats = stats;
  row->columns.clear();
  const bool ranked = stats->rank != StatsReader::kNoRank;
  for (uint32_t i = 0; i < stats->column_count; ++i)
    row->columns.push_back(ranked ? FormatColumn(stats->columns[i]) : Text<16>(kNoRankText));
  if (!ranked) {
    row->rank = row->score = kNoRankText;
    return;
  }
  FormatNumberForRegion(static_cast<int32_t>(+stats->rank), row->rank.data());
  if (stats->column_count == 1u)
    row->score = row->columns[0];
  else
    FormatNumberForRegion(static_cast<int32_t>(+stats->rating), row->score.data());
}

void StatsReaderBuildRows(StatsReader* reader) {
  const StatsView* const view = GetView(reader->results);
  reader->row_count = view ? std::min<uint32_t>(view->row_count, StatsReader::kMaxRows) : 0;
  for (uint32_t i = 0; i < reader->row_count; ++i)
    LeaderboardRowFormat(&reader->rows[i], &view->rows[i]);
}

// Asks for the size first. Returns whether the buffer was filled.
bool ReadPlayers(const StatsReader* reader, const Vector<Be<uint64_t>>& players,
                 Ptr<StatsResults>* buffer, Be<uint32_t>* capacity) {
  Be<uint32_t> size;
  const auto read = [&](StatsResults* to) {
    return console::ReadStatsForUsers(console::kTitleId, players.size(), players.data(), 1,
                                      &reader->board, &size, to);
  };
  if (read(nullptr) != console::kBufferTooSmall) return false;
  Reserve(buffer, capacity, size);
  return *buffer && read(*buffer) == console::kSuccess;
}

console::StatsSpec* CopyRecord136(StatsReader* reader, const console::StatsSpec* board) {
  return &(reader->board = *board);
}

uint32_t FriendListCount(const Vector<ContactRecord>* friends) { return friends->size(); }

void StatsRowSort(StatsRow* first, StatsRow* last) {
  std::stable_sort(first, last,
                   [](const StatsRow& a, const StatsRow& b) { return a.rank < b.rank; });
}

// Players who aren't on the board come last.
void StatsReaderReadFriends(StatsReader* reader) {
  const uint64_t own_id = GetActiveUserXuid();
  if (!own_id) return;
  Vector<Be<uint64_t>> players;
  for (const ContactRecord& contact : GetPlayerRecord(GetActiveUserIndex()).contacts)
    players.push_back(contact.user_id);
  players.push_back(own_id);
  if (!ReadPlayers(reader, players, &reader->results, &reader->capacity)) return;
  const StatsView* const view = GetView(reader->results);
  if (!view) return;
  StatsRow* const rows = view->rows;
  for (uint32_t i = 0; i < view->row_count; ++i)
    if (rows[i].rank == 0u) rows[i].rank = StatsReader::kNoRank;
  StatsRowSort(rows, rows + view->row_count);
  StatsReaderBuildRows(reader);
}

void ReadRanks(StatsReader* reader, uint32_t first, uint32_t last) {
  Be<uint32_t> size, count;
  Be<console::Handle> list;
  if (console::CreateStatsEnumerator(console::kTitleId, first, last - first + 1, 1, &reader->board,
                                     &size, &list) != console::kSuccess ||
      !list)
    return;
  StatsReaderReserveBuffer(reader, size);
  if (reader->results &&
      console::EnumerateNextItems(list, reader->results.get(), size, &count) == console::kSuccess)
    StatsReaderBuildRows(reader);
  console::CloseSystemHandle(list);
}

}  // namespace

StatsReader::~StatsReader() {
  TrackedDelete(results);
  TrackedDelete(own_stats);
}

void StatsReader::ReadRows(uint32_t first_rank, uint32_t last_rank) {
  if (last_rank < first_rank) last_rank = first_rank + 10;
  row_count = 0u;
  if (friends_only == 1)
    StatsReaderReadFriends(this);
  else
    ReadRanks(this, first_rank, last_rank);
  this->first_rank = first_rank;
}

void StatsReader::ReadOwnRow() {
  Vector<Be<uint64_t>> players;
  players.push_back(GetActiveUserXuid());
  ReadPlayers(this, players, &own_stats, &own_capacity);
}

uint32_t StatsReader::CountRows() const {
  uint32_t count = row_count;
  const StatsView* const view = GetView(results);
  if (friends_only != 1 || !view || !view->rows) return count;
  while (count && view->rows[count - 1].rank == kNoRank) --count;
  return count;
}

LeaderboardRow* StatsReader::GetRow(uint32_t rank) {
  const uint32_t row = rank - first_rank;
  if (row < row_count) return &rows[row];
  return static_cast<LeaderboardRow*>(guest::TrapAccess(sizeof(LeaderboardRow)));
}

uint32_t StatsReader::GetOwnRank() const {
  const StatsView* const view = GetView(own_stats);
  return friends_only || !view || !view->rows ? 1 : +view->rows->rank;
}

const StatsColumn* LeaderboardRow::FindColumn(uint16_t column) const {
  if (!stats) return nullptr;
  const StatsColumn* const first = stats->columns;
  const StatsColumn* const last = first + stats->column_count;
  const StatsColumn* const found =
      std::find_if(first, last, [&](const StatsColumn& each) { return each.id == column; });
  return found == last ? nullptr : found;
}

GUEST_ALIAS(0x8210B3C8, StatsReaderCtor, guest::Construct<StatsReader>);
GUEST_ALIAS(0x8210AA00, StatsReaderDtor, guest::Destruct<StatsReader>);
GUEST_ALIAS(0x8210B100, StatsReaderDelete, guest::Delete<StatsReader>);
GUEST_ALIAS(0x8210AAC8, StatsReaderGetClassRecord, GetClassRecord<0x826A0328>);
GUEST_ALIAS(0x8210B3A0, LeaderboardRowCtor, guest::Construct<LeaderboardRow>);
GUEST_ALIAS(0x8210A9B0, LeaderboardRowDtor, guest::Destruct<LeaderboardRow>);
GUEST_FUNCTION(0x82109718, CopyRecord136);
GUEST_ALIAS(0x82109728, SetWordAt48, SetField<&StatsReader::friends_only>);
GUEST_ALIAS(0x82109838, StatsReaderRowCount, StatsReader::CountRows);
GUEST_ALIAS(0x82109730, StatsReaderRowAt, StatsReader::GetRow);
GUEST_ALIAS(0x821097A0, StatsReaderOwnRank, StatsReader::GetOwnRank);
GUEST_ALIAS(0x821097E0, StatsRowFindColumn, LeaderboardRow::FindColumn);
GUEST_ALIAS(0x8210BBA0, LeaderboardEnumerate, StatsReader::ReadRows);
GUEST_FUNCTION(0x8210B868, StatsReaderReadFriends);
GUEST_ALIAS(0x82109B50, StatsReaderReadOwnStats, StatsReader::ReadOwnRow);
GUEST_FUNCTION(0x82109AF0, StatsReaderReserveBuffer);
GUEST_FUNCTION(0x8210B7F0, StatsReaderBuildRows);
GUEST_FUNCTION(0x821098A8, FriendListCount);
GUEST_FUNCTION(0x8210B4B0, LeaderboardRowFormat);
GUEST_TABLE(StatsReader, 0x82006D18, {kGetClassRecord, Fn<GetClassRecord<0x826A0328>>});

}  // namespace tavrin
