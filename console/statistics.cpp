#include "console/statistics.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <span>
#include <sstream>
#include <string>
#include <vector>

#include "console/user.h"
#include "guest/function.h"
#include "runtime/folders.h"
#include "runtime/host/file.h"
#include "runtime/log.h"

namespace console {
namespace {

using guest::Be;

struct StatsSession : HandleObject {};

// The values of a result by property, the deciding one first.
using Result = std::vector<std::pair<uint32_t, int64_t>>;
using Boards = std::map<uint32_t, Result>;

std::filesystem::path GetPlace() {
  return kiv::GetPaths().user_data_root / "profile" / "leaderboards";
}

// A line for each board: its number, and "property=value" for each value. Leaves out what is
// damaged.
Boards Read(std::error_code& error) {
  Boards boards;
  std::istringstream file(kiv::host::ReadWholeFile(GetPlace(), error));
  for (std::string line; std::getline(file, line);) {
    std::istringstream words(line);
    uint32_t board, property;
    int64_t value;
    char equals;
    if (!(words >> board)) continue;
    while (words >> std::hex >> property >> equals >> std::dec >> value)
      boards[board].emplace_back(property, value);
  }
  return boards;
}

Status Write(const Boards& boards, std::error_code error) {
  std::string text;
  for (const auto& [board, result] : boards) {
    text += std::to_string(board);
    for (const auto& [property, value] : result) text += fmt::format(" {:08X}={}", property, value);
    text += '\n';
  }
  // What couldn't be read isn't replaced.
  if (!error) error = kiv::host::ReplaceFile(GetPlace(), text);
  if (!error) return kSuccess;
  kiv::LogError("krnl", "Can't write {}: {}", GetPlace().string(), error.message());
  return kRequestFailed;
}

// The console's own measure. Rows and columns take a little less.
uint32_t GetSize(uint32_t rows, std::span<const StatsSpec> specs) {
  uint32_t columns = 0;
  for (const StatsSpec& spec : specs) columns += spec.column_count;
  return 8 + static_cast<uint32_t>(specs.size()) * (rows * 52 + 16) + rows * 28 * columns;
}

// Fills an answer, whose parts lie one behind the other.
class Answer {
 public:
  explicit Answer(StatsResults* buffer) : results_(buffer), next_(buffer) {}

  // Players who aren't on a board have a row there too, or none.
  void Fill(std::span<const StatsSpec> specs, std::span<const uint64_t> players, bool all) {
    std::error_code error;
    const Boards boards = Read(error);
    const auto count = static_cast<uint32_t>(specs.size());
    Make<StatsResults>(1);
    results_->view_count = count;
    results_->views = Make<StatsView>(count);
    for (uint32_t i = 0; i < count; ++i) {
      const auto board = boards.find(specs[i].board);
      const Result* const result = board == boards.end() ? nullptr : &board->second;
      StatsView& view = results_->views[i];
      view.board = specs[i].board;
      view.total = result ? 1u : 0u;
      view.row_count = all || result ? static_cast<uint32_t>(players.size()) : 0;
      view.rows = Make<StatsRow>(view.row_count);
      for (uint32_t row = 0; row < view.row_count; ++row)
        FillRow(view.rows[row], players[row], specs[i], result);
    }
  }

 private:
  void FillRow(StatsRow& row, uint64_t player, const StatsSpec& spec, const Result* result) {
    row.player = player;
    if (player == GetLocalPlayerId())
      GetUserGamerName(0, row.name, sizeof row.name);
    else
      result = nullptr;
    if (result) {
      row.rank = 1u;
      row.rating = result->front().second;
    }
    row.column_count = spec.column_count;
    row.columns = Make<StatsColumn>(spec.column_count);
    for (uint32_t i = 0; i < spec.column_count; ++i) {
      StatsColumn& column = row.columns[i];
      column.id = spec.columns[i];
      column.value.type = ValueType::kNone;
      if (result) FillValue(column, *result);
    }
  }

  static void FillValue(StatsColumn& column, const Result& result) {
    for (const auto& [property, value] : result) {
      if (column.id != (property & 0xFFFF)) continue;
      column.value.type = GetType(property);
      if (column.value.type == ValueType::kInt32)
        column.value.int32 = static_cast<int32_t>(value);
      else
        column.value.int64 = value;
    }
  }

  template <class T>
  T* Make(uint32_t count) {
    T* const first = static_cast<T*>(next_);
    for (uint32_t i = 0; i < count; ++i) ::new (first + i) T;
    next_ = first + count;
    return first;
  }

  StatsResults* const results_;
  void* next_;
};

class RankList : public Enumerator {
 public:
  RankList(bool has_first, std::span<const StatsSpec> specs)
      : has_first_(has_first), specs_(specs.begin(), specs.end()) {}

  Status Next(void* buffer, uint32_t size, Be<uint32_t>* count) override {
    if (size < GetSize(1, specs_)) return kBufferTooSmall;
    if (done_.exchange(true)) return kNoMoreFiles;
    auto* const results = static_cast<StatsResults*>(buffer);
    const uint64_t self = GetLocalPlayerId();
    Answer(results).Fill(specs_, {&self, has_first_ ? 1u : 0u}, false);
    *count = results->views->row_count;
    return kSuccess;
  }

 private:
  const bool has_first_;
  const std::vector<StatsSpec> specs_;
  std::atomic<bool> done_{false};
};

Status CheckSpecs(uint32_t title, std::span<const StatsSpec> specs) {
  if (title && title >> 16 != kTitleId >> 16) return kRequestFailed;
  const bool valid = !specs.empty() && std::ranges::all_of(specs, [](const StatsSpec& spec) {
    return spec.column_count <= std::size(spec.columns);
  });
  return valid ? kSuccess : kInvalidParameter;
}

Status CheckSession(Handle session) {
  return FindHandle<StatsSession>(session) ? kSuccess : kRequestFailed;
}

}  // namespace

Status CreateStatsSession(uint32_t, uint32_t user, uint32_t, uint32_t, Be<uint64_t>* nonce,
                          void* info, Be<Handle>* session) {
  if (user >= 4 || !nonce || !info || !session) return kInvalidParameter;
  if (GetUserSignInState(user) != SignInState::kOnline) return kRequestFailed;
  *session = AddHandle(std::make_shared<StatsSession>());
  return kSuccess;
}

Status JoinStatsSession(Handle session, uint32_t, bool) { return CheckSession(session); }
Status RegisterStatsSession(Handle session, uint64_t, Be<uint32_t>*, void*) {
  return CheckSession(session);
}
Status StartStatsSession(Handle session, uint32_t) { return CheckSession(session); }
Status EndStatsSession(Handle session) { return CheckSession(session); }
Status DeleteStatsSession(Handle session) { return CheckSession(session); }

Status WriteStats(Handle session, uint64_t player, uint32_t count, const StatsWriteView* results) {
  if (const Status status = CheckSession(session)) return status;
  if (player != GetLocalPlayerId()) return kRequestFailed;
  static constinit std::mutex mutex;
  std::scoped_lock lock(mutex);
  std::error_code error;
  Boards boards = Read(error);
  for (const StatsWriteView& view : std::span(results, count)) {
    Result result;
    for (const PropertyRecord& property : std::span(view.properties.get(), view.count)) {
      const Value& value = property.value;
      if (GetType(property.id) == ValueType::kInt32)
        result.emplace_back(property.id, value.int32);
      else if (GetType(property.id) == ValueType::kInt64)
        result.emplace_back(property.id, value.int64);
    }
    if (result.empty()) continue;
    Result& best = boards[view.board];
    if (best.empty() || result.front().second > best.front().second) best = result;
  }
  return Write(boards, error);
}

Status CreateStatsEnumerator(uint32_t title, uint32_t first_rank, uint32_t rows,
                             uint32_t spec_count, const StatsSpec* specs, Be<uint32_t>* buffer_size,
                             Be<Handle>* list) {
  const std::span all(specs, spec_count);
  if (const Status status = CheckSpecs(title, all)) return status;
  *buffer_size = GetSize(1, all);
  *list = AddHandle(std::make_shared<RankList>(first_rank <= 1 && rows > 0, all));
  return kSuccess;
}

Status ReadStatsForUsers(uint32_t title, uint32_t player_count, const Be<uint64_t>* players,
                         uint32_t spec_count, const StatsSpec* specs, Be<uint32_t>* size,
                         StatsResults* buffer) {
  const std::span all(specs, spec_count);
  if (const Status status = CheckSpecs(title, all)) return status;
  const uint32_t needed = GetSize(player_count, all);
  if (*size < needed || !buffer) {
    *size = needed;
    return kBufferTooSmall;
  }
  const std::vector<uint64_t> ids(players, players + player_count);
  Answer(buffer).Fill(all, ids, true);
  return kSuccess;
}

Status RequestRankEstimate(uint32_t, const RankRequest*, uint32_t, void*) { return kRequestFailed; }

GUEST_FUNCTION(0x8216D810, CreateStatsEnumerator);
GUEST_FUNCTION(0x8216D728, ReadStatsForUsers);
GUEST_FUNCTION(0x82232058, RequestRankEstimate);

}  // namespace console
