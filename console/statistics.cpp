#include "console/statistics.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <span>
#include <sstream>
#include <string>
#include <vector>

#include "console/dialogs.h"
#include "console/lan_terms.h"
#include "console/user.h"
#include "guest/function.h"
#include "runtime/folders.h"
#include "runtime/log.h"
#include "runtime/network/signature.h"
#include "runtime/saved_files.h"

namespace console {
namespace {

using guest::Be;
using kiv::net::IsSigned;
using kiv::net::SigningKey;

struct StatsSession : HandleObject {};

// The values of a result by property, the deciding one first.
using Result = std::vector<std::pair<uint32_t, int64_t>>;
using Boards = std::map<uint32_t, Result>;

struct Player {
  uint64_t id;
  std::string name;
  Boards boards;
  uint64_t key = 0;  // how the one begins that signs the results; 0 if none has yet
};

constexpr size_t kMostPlayers = 100, kMostBoards = 40, kMostValues = 4;
// Whoever leads a match can make up any number of players. So only a few make room for new ones
// until the program ends.
constexpr int kMostReplaced = 10;
constexpr char kPlayerMark = '@';  // begins the line of another player, whose results follow
constexpr uint32_t kMatchProperty = 0x2000'0000 | kMatchColumn;

std::filesystem::path GetFolder() { return kiv::GetPaths().user_data_root / "profile"; }
std::filesystem::path GetPlace() { return GetFolder() / "leaderboards"; }
std::filesystem::path GetPlaceOfOthers() { return GetFolder() / "players"; }

// For all results: they are read, changed and written as a whole.
std::mutex& Mutex() {
  static std::mutex mutex;
  return mutex;
}

// A line for each board: its number, and "property=value" for each value. False when it is damaged.
bool ReadBoard(const std::string& line, Boards* boards) {
  std::istringstream words(line);
  uint32_t board, property;
  int64_t value;
  char equals;
  if (!(words >> board) || boards->size() >= kMostBoards) return false;
  Result result;
  while (result.size() < kMostValues &&
         words >> std::hex >> property >> equals >> std::dec >> value)
    result.emplace_back(property, value);
  if (result.empty() || !words.eof()) return false;
  (*boards)[board] = std::move(result);
  return true;
}
Boards Read() {
  Boards boards;
  kiv::ReadSavedLines(GetPlace(),
                      [&](const std::string& line) { return ReadBoard(line, &boards); });
  return boards;
}
std::vector<Player> ReadOthers() {
  std::vector<Player> players;
  Player* player = nullptr;  // whose results come next
  kiv::ReadSavedLines(GetPlaceOfOthers(), [&](const std::string& line) {
    if (!line.starts_with(kPlayerMark)) return player && ReadBoard(line, &player->boards);
    player = nullptr;
    std::istringstream words(line.substr(1));
    Player next{};
    if (!(words >> std::hex >> next.id)) return false;
    std::getline(words.ignore(), next.name, '\t');  // others may have a name of spaces
    words >> next.key;
    player = &players.emplace_back(std::move(next));
    return true;
  });
  return players;
}

std::string Write(const Boards& boards) {
  std::string text;
  for (const auto& [board, result] : boards) {
    text += std::to_string(board);
    for (const auto& [property, value] : result) text += fmt::format(" {:08X}={}", property, value);
    text += '\n';
  }
  return text;
}
Status Store(const std::filesystem::path& place, const std::string& text) {
  const std::error_code error = kiv::WriteSavedFile(place, text);
  if (!error) return kSuccess;
  TellOfLoss(place, error);
  return kRequestFailed;
}

std::string GetSignedPart(const LanPlayer& player) {
  return fmt::format("{:X} {}\n{}", player.id, player.name, player.results);
}

// Takes the signature off the results of a player. Returns how its key begins; 0 if it is wrong.
uint64_t TakeSigner(LanPlayer& player) {
  constexpr size_t kKey = SigningKey::kPublicSize, kAll = kKey + SigningKey::kSignatureSize;
  if (player.results.size() < kAll) return 0;
  const std::string key = player.results.substr(0, kKey);
  const std::string signature = player.results.substr(kKey, SigningKey::kSignatureSize);
  player.results.erase(0, kAll);
  return IsSigned(GetSignedPart(player), signature, key) ? MessageReader(key).Get<uint64_t>() : 0;
}

// The local player and everybody whom the player has met in a match.
std::vector<Player> ReadPlayers() {
  std::scoped_lock lock(Mutex());
  std::vector<Player> players = ReadOthers();
  char name[kGamerNameSize];
  GetUserGamerName(0, name, sizeof name);
  players.insert(players.begin(), {GetLocalPlayerId(), name, Read()});
  return players;
}

// The console's own measure. Rows and columns take a little less.
uint32_t GetSize(uint32_t rows, std::span<const StatsSpec> specs) {
  uint32_t columns = 0;
  for (const StatsSpec& spec : specs) columns += spec.column_count;
  return 8 + static_cast<uint32_t>(specs.size()) * (rows * 52 + 16) + rows * 28 * columns;
}

// Fills the caller's buffer with the rows that were asked for, one part after the other.
class Answer {
 public:
  explicit Answer(StatsResults* buffer) : results_(buffer), next_(buffer) {}

  // Rows of the board from a rank on, or of these players, even if they aren't on the board.
  void FillRanks(std::span<const StatsSpec> specs, uint32_t first, uint32_t most) {
    Fill(specs, [=](const std::vector<uint64_t>& board) {
      std::vector<Place> places;
      for (uint32_t rank = first; rank <= board.size() && places.size() < most; ++rank)
        places.push_back({board[rank - 1], rank});
      return places;
    });
  }
  void FillPlayers(std::span<const StatsSpec> specs, std::span<const uint64_t> ids) {
    Fill(specs, [&](const std::vector<uint64_t>& board) {
      std::vector<Place> places;
      for (const uint64_t id : ids) {
        const auto found = std::ranges::find(board, id);
        const auto rank = static_cast<uint32_t>(found - board.begin()) + 1;
        places.push_back({id, found == board.end() ? 0 : rank});
      }
      return places;
    });
  }

 private:
  struct Place {
    uint64_t player;
    uint32_t rank;  // 0 for none
  };

  // Ids of those who are on a board, the best first.
  static std::vector<uint64_t> Rank(std::vector<Player> players, uint32_t board) {
    std::erase_if(players, [=](const Player& player) { return !player.boards.contains(board); });
    std::ranges::stable_sort(players, std::greater(), [=](const Player& player) {
      return player.boards.at(board).front().second;
    });
    std::vector<uint64_t> ids;
    for (const Player& player : players) ids.push_back(player.id);
    return ids;
  }

  template <class ChoosePlaces>
  void Fill(std::span<const StatsSpec> specs, ChoosePlaces choose) {
    const std::vector<Player> players = ReadPlayers();
    Make<StatsResults>(1);
    results_->view_count = static_cast<uint32_t>(specs.size());
    results_->views = Make<StatsView>(results_->view_count);
    for (size_t i = 0; i < specs.size(); ++i) {
      const std::vector<uint64_t> board = Rank(players, specs[i].board);
      const std::vector<Place> places = choose(board);
      StatsView& view = results_->views[i];
      view.board = specs[i].board;
      view.total = static_cast<uint32_t>(board.size());
      view.row_count = static_cast<uint32_t>(places.size());
      view.rows = Make<StatsRow>(view.row_count);
      for (size_t row = 0; row < places.size(); ++row)
        FillRow(view.rows[row], places[row], players, specs[i]);
    }
  }

  void FillRow(StatsRow& row, Place place, const std::vector<Player>& players,
               const StatsSpec& spec) {
    const auto player = std::ranges::find(players, place.player, &Player::id);
    const Result* const result = place.rank ? &player->boards.at(spec.board) : nullptr;
    row.player = place.player;
    row.rank = place.rank;
    if (player != players.end()) player->name.copy(row.name, sizeof row.name - 1);
    if (result) row.rating = result->front().second;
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
  RankList(uint32_t first, uint32_t rows, std::span<const StatsSpec> specs)
      : first_(std::max(first, 1u)), rows_(rows), specs_(specs.begin(), specs.end()) {}

  Status Next(void* buffer, uint32_t size, Be<uint32_t>* count) override {
    if (size < GetSize(rows_, specs_)) return kBufferTooSmall;
    if (done_.exchange(true)) return kNoMoreFiles;
    auto* const results = static_cast<StatsResults*>(buffer);
    Answer(results).FillRanks(specs_, first_, rows_);
    *count = results->views->row_count;
    return kSuccess;
  }

 private:
  const uint32_t first_, rows_;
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
  if (user >= kUserCount || !nonce || !info || !session) return kInvalidParameter;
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
  std::scoped_lock lock(Mutex());
  Boards boards = Read();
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
  return Store(GetPlace(), Write(boards));
}

Status CreateStatsEnumerator(uint32_t title, uint32_t first_rank, uint32_t rows,
                             uint32_t spec_count, const StatsSpec* specs, Be<uint32_t>* buffer_size,
                             Be<Handle>* list) {
  const std::span all(specs, spec_count);
  if (const Status status = CheckSpecs(title, all)) return status;
  rows = std::min<uint32_t>(rows, kMostPlayers + 1);
  *buffer_size = GetSize(rows, all);
  *list = AddHandle(std::make_shared<RankList>(first_rank, rows, all));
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
  Answer(buffer).FillPlayers(all, ids);
  return kSuccess;
}

std::string GetOwnResults(size_t longest) {
  std::scoped_lock lock(Mutex());
  const std::string text = Write(Read());
  return text.size() <= longest ? text : text.substr(0, text.rfind('\n', longest - 1) + 1);
}

void SignResults(LanPlayer& player, const SigningKey& key) {
  player.results = key.public_half() + key.Sign(GetSignedPart(player)) + player.results;
}

void KeepResults(const std::vector<LanPlayer>& met) {
  std::scoped_lock lock(Mutex());
  static int replaced = 0;
  std::vector<Player> players = ReadOthers();
  for (LanPlayer player : met) {
    if (player.id == GetLocalPlayerId()) continue;
    const uint64_t key = TakeSigner(player);
    const auto known = std::ranges::find(players, player.id, &Player::id);
    if (!key || (known != players.end() && known->key && known->key != key)) {
      kiv::LogWarning("net", "The results of {} don't count: they lack the signature", player.name);
      continue;
    }
    if (known != players.end())
      players.erase(known);
    else if (players.size() >= kMostPlayers && ++replaced > kMostReplaced)
      continue;
    Player& latest = *players.insert(players.begin(), {player.id, player.name, {}, key});
    std::istringstream lines(player.results);
    for (std::string line; std::getline(lines, line);) ReadBoard(line, &latest.boards);
  }
  players.resize(std::min(players.size(), kMostPlayers));
  std::string text;
  for (const Player& each : players)
    text += fmt::format("{}{:016X} {}\t{:X}\n", kPlayerMark, each.id, each.name, each.key) +
            Write(each.boards);
  Store(GetPlaceOfOthers(), text);
}

void AddMatchResult(int32_t score) {
  std::scoped_lock lock(Mutex());
  Boards boards = Read();
  Result& total = boards[kMatchBoard];
  total = {{kMatchProperty, (total.empty() ? 0 : total.front().second) + score}};
  Store(GetPlace(), Write(boards));
}

Status RequestRankEstimate(uint32_t, const RankRequest*, uint32_t, void*) { return kRequestFailed; }

GUEST_FUNCTION(0x8216D810, CreateStatsEnumerator);
GUEST_FUNCTION(0x8216D728, ReadStatsForUsers);
GUEST_FUNCTION(0x82232058, RequestRankEstimate);

}  // namespace console
