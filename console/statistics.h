#pragma once

#include <string>
#include <vector>

#include "console/enumerator.h"
#include "console/property.h"
#include "console/title.h"

namespace kiv::net {
class SigningKey;
}

// Leaderboards. There is no online service to hold them: a board has the best result of the local
// player, which is kept with the player's progress, and those of the players met in matches. Only
// players who are signed in online (user.h) can post any. Any thread may call these functions.
namespace console {

struct LanPlayer;

// Results are written within a session.
Status CreateStatsSession(uint32_t flags, uint32_t user, uint32_t public_places,
                          uint32_t private_places, guest::Be<uint64_t>* nonce, void* info,
                          guest::Be<Handle>* session);
Status JoinStatsSession(Handle session, uint32_t user, bool is_private);
// Would list the session's machines. There is only this one, so the size stays as it is.
Status RegisterStatsSession(Handle session, uint64_t nonce, guest::Be<uint32_t>* size,
                            void* buffer);
Status StartStatsSession(Handle session, uint32_t flags);
Status EndStatsSession(Handle session);
Status DeleteStatsSession(Handle session);  // the handle is still to be closed

// A result for one board: whole numbers, the first of which says how good it is.
struct StatsWriteView {
  guest::Be<uint32_t> board;
  guest::Be<uint32_t> count;
  guest::Ptr<const PropertyRecord> properties;
};
GUEST_SIZE(StatsWriteView, 12);
// A result only replaces one that is worse.
Status WriteStats(Handle session, uint64_t player, uint32_t count, const StatsWriteView* results);

// What players tell each other when they meet: their best results, as text.
std::string GetOwnResults(size_t longest);
// Anybody can come under any id and name, or speak of players who aren't there. So results only
// count when they are signed with the same key as those that came under this id first.
void SignResults(LanPlayer& player, const kiv::net::SigningKey& key);
void KeepResults(const std::vector<LanPlayer>& met);
// The board of matches. The game reads it by a column of its own in place of the rating.
inline constexpr uint32_t kMatchBoard = 0xFFFF'0000;
inline constexpr uint16_t kMatchColumn = 61;
// Counts the place in a match: more for a better one, among more players.
void AddMatchResult(int32_t score);

// Which board to read, and which of its columns. A column has the number of the property in it.
struct StatsSpec {
  guest::Be<uint32_t> board;
  guest::Be<uint32_t> column_count;
  guest::Be<uint16_t> columns[64];
};
GUEST_SIZE(StatsSpec, 136);

// What a read fills in. Everything lies in the caller's buffer.
struct StatsColumn {
  guest::Be<uint16_t> id;
  Value value;
};
GUEST_SIZE(StatsColumn, 24);

struct StatsRow {
  guest::Be<uint64_t> player;
  guest::Be<uint32_t> rank;   // from 1 on; 0 for a player who isn't on the board
  guest::Be<int64_t> rating;  // +16
  char name[16] = {};
  guest::Be<uint32_t> column_count;
  guest::Ptr<StatsColumn> columns;
};
GUEST_SIZE(StatsRow, 48);

struct StatsView {
  guest::Be<uint32_t> board;
  guest::Be<uint32_t> total;  // rows of the whole board
  guest::Be<uint32_t> row_count;
  guest::Ptr<StatsRow> rows;
};
GUEST_SIZE(StatsView, 16);

struct StatsResults {
  guest::Be<uint32_t> view_count;
  guest::Ptr<StatsView> views;
};
GUEST_SIZE(StatsResults, 8);

// The rows from a rank on. EnumerateNextItems then fills a buffer of the size that this stores, and
// counts the rows.
Status CreateStatsEnumerator(uint32_t title, uint32_t first_rank, uint32_t rows,
                             uint32_t spec_count, const StatsSpec* specs,
                             guest::Be<uint32_t>* buffer_size, guest::Be<Handle>* list);

// One row for each of some players. Returns kBufferTooSmall and the size that it needs when there
// is less room.
Status ReadStatsForUsers(uint32_t title, uint32_t player_count, const guest::Be<uint64_t>* players,
                         uint32_t spec_count, const StatsSpec* specs, guest::Be<uint32_t>* size,
                         StatsResults* buffer);

// Which rank a result would have among those of all players: nobody knows.
struct RankRequest {
  guest::Be<uint32_t> board;
  guest::Packed<int64_t> rating;
};
GUEST_SIZE(RankRequest, 12);
Status RequestRankEstimate(uint32_t count, const RankRequest* requests, uint32_t size,
                           void* results);

}  // namespace console
