#include "console/statistics.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "console/lan_terms.h"
#include "console/user.h"
#include "guest/heap.h"
#include "runtime/flags.h"
#include "runtime/network/signature.h"
#include "tests/folder.h"

namespace console {
namespace {

constexpr uint32_t kScore = 0x20000008, kRecording = 0x10008011;

struct Leaderboards : testing::Test {
  Leaderboards() {
    kiv::cvar::SetFlagByName("local_leaderboards", "true");
    QueryUserXuid(0, &player);
  }
  ~Leaderboards() {
    kiv::cvar::SetFlagByName("local_leaderboards", "false");
    guest::Free(buffer);
  }

  Status OpenSession() {
    guest::Be<uint64_t> nonce;
    char info[60];
    return CreateStatsSession(0x706, 0, 0, 1, &nonce, info, &session);
  }

  // As the game posts the score of a timed game.
  void Post(int64_t score) {
    ASSERT_EQ(OpenSession(), kSuccess);
    PropertyRecord properties[2];
    properties[0].id = kScore;
    properties[0].value.int64 = score;
    properties[1].id = kRecording;
    properties[1].value.int32 = -1;
    StatsWriteView view;
    view.board = 6u;
    view.count = 2u;
    view.properties = properties;
    EXPECT_EQ(WriteStats(session, player, 1, &view), kSuccess);
    EXPECT_EQ(EndStatsSession(session), kSuccess);
    EXPECT_TRUE(CloseSystemHandle(session));
  }

  // The rows of some players, as a friends list reads them.
  StatsView ReadFor(std::vector<guest::Be<uint64_t>> players, const StatsSpec& spec) {
    guest::Be<uint32_t> size;
    const auto read = [&](void* buffer) {
      return ReadStatsForUsers(kTitleId, static_cast<uint32_t>(players.size()), players.data(), 1,
                               &spec, &size, static_cast<StatsResults*>(buffer));
    };
    EXPECT_EQ(read(nullptr), kBufferTooSmall);
    EXPECT_LE(size, kBufferSize);
    EXPECT_EQ(read(buffer), kSuccess);
    return *static_cast<StatsResults*>(buffer)->views;
  }

  tests::UserFolder folder;
  guest::Be<uint64_t> player;
  guest::Be<Handle> session;
  static constexpr uint32_t kBufferSize = 2000;
  void* const buffer = guest::Allocate(kBufferSize);
};

TEST_F(Leaderboards, KeepTheBestResult) {
  StatsSpec spec;
  spec.board = 6u;
  StatsView view = ReadFor({player}, spec);
  EXPECT_EQ(view.total, 0u);
  EXPECT_EQ(view.rows->rank, 0u);
  for (const int64_t score : std::initializer_list<int64_t>{50'000'000'000, 7, 60'000'000'000, 8})
    Post(score);
  spec.column_count = 3u;
  spec.columns[0] = 8, spec.columns[1] = 0x8011, spec.columns[2] = 0xFFFA;
  view = ReadFor({5u, player}, spec);
  EXPECT_EQ(view.total, 1u);
  EXPECT_EQ(view.rows[0].player, 5u);
  EXPECT_EQ(view.rows[0].rank, 0u);
  const StatsRow& row = view.rows[1];
  EXPECT_EQ(row.rank, 1u);
  EXPECT_EQ(row.rating, 60'000'000'000);
  EXPECT_STRNE(row.name, "");
  EXPECT_EQ(row.columns[0].value.int64, 60'000'000'000);
  EXPECT_EQ(row.columns[1].value.int32, -1);
  EXPECT_EQ(row.columns[2].value.type, ValueType::kNone);
}

TEST_F(Leaderboards, ListTheRanksFromAnyPlaceOn) {
  Post(12);
  StatsSpec spec;
  const auto count_rows = [&](uint32_t board, uint32_t first) {
    spec.board = board;
    guest::Be<uint32_t> size, count;
    guest::Be<Handle> list;
    EXPECT_EQ(CreateStatsEnumerator(kTitleId, first, 10, 1, &spec, &size, &list), kSuccess);
    EXPECT_EQ(EnumerateNextItems(list, buffer, size, &count), kSuccess);
    EXPECT_TRUE(CloseSystemHandle(list));
    return +count;
  };
  EXPECT_EQ(count_rows(6, 1), 1u);
  EXPECT_EQ(static_cast<StatsResults*>(buffer)->views->rows->rating, 12);
  EXPECT_EQ(count_rows(6, 2), 0u);
  EXPECT_EQ(count_rows(7, 1), 0u);
}

TEST_F(Leaderboards, HavePlayersWhoWereMet) {
  Post(12);
  EXPECT_EQ(GetOwnResults(1000), "6 20000008=12 10008011=-1\n");
  const kiv::net::SigningKey key;
  const auto keep = [&](uint64_t id, const char* name, const char* results) {
    LanPlayer met{id, name, {}, false, results};
    SignResults(met, key);
    KeepResults({met});
  };
  keep(77, "Ann Lee", "6 20000008=5\n2 20000002=1\nbroken line\n");
  keep(77, "Ann Lee", "6 20000008=20\n");
  keep(78, " ", "6 20000008=3\n");
  StatsSpec spec;
  spec.board = 6u;
  const StatsView view = ReadFor({78u, player, 77u, 5u}, spec);
  EXPECT_EQ(view.total, 3u);
  const uint32_t ranks[] = {3, 2, 1, 0};
  for (int i = 0; i < 4; ++i) EXPECT_EQ(view.rows[i].rank, ranks[i]);
  EXPECT_STREQ(view.rows[2].name, "Ann Lee");
  spec.board = 2u;
  EXPECT_EQ(ReadFor({77u}, spec).total, 0u) << "only the last ones count";
}

TEST_F(Leaderboards, HaveWhatPlayersSayThemselves) {
  folder.Write("profile/players", "@4D Ann\n6 20000008=1\n");  // by an earlier version
  StatsSpec spec;
  spec.board = 6u;
  const kiv::net::SigningKey ann, liar;
  const auto get_after = [&](const kiv::net::SigningKey& key, const char* results,
                             const std::function<void(LanPlayer&)>& change) {
    LanPlayer met{77, "Ann", {}, false, results};
    SignResults(met, key);
    if (change) change(met);
    KeepResults({met});
    return +ReadFor({77u}, spec).rows->rating;
  };
  EXPECT_EQ(get_after(ann, "6 20000008=5\n", nullptr), 5);
  EXPECT_EQ(get_after(liar, "6 20000008=0\n", nullptr), 5);
  EXPECT_EQ(get_after(ann, "6 20000008=6\n", [](auto& met) { met.results.back() = '7'; }), 5);
  EXPECT_EQ(get_after(ann, "6 20000008=6\n", [](auto& met) { met.name = "Fool"; }), 5);
  EXPECT_EQ(get_after(ann, "", [](auto& met) { met.results = "6 20000008=6\n"; }), 5);
  EXPECT_EQ(get_after(ann, "6 20000008=8\n", nullptr), 8);
}

TEST_F(Leaderboards, KeepFriendsHoweverManyOthersCome) {
  std::string friends;
  for (int i = 0; i < 60; ++i) friends += "@" + std::to_string(i + 100) + " Ann\n6 20000008=5\n";
  folder.Write("profile/players", friends);
  const kiv::net::SigningKey key;
  for (uint64_t id = 1000; id < 1100; ++id) {
    LanPlayer met{id, "Somebody", {}, false, "6 20000008=9\n"};
    SignResults(met, key);
    KeepResults({met});
  }
  const std::string kept = folder.Read("profile/players");
  int left = 0;
  for (size_t at = 0; (at = kept.find(" Ann\t", at)) != kept.npos; ++at) ++left;
  EXPECT_GE(left, 50);
}

TEST_F(Leaderboards, KeepWhatTheyDoNotUnderstandAside) {
  constexpr char kText[] = "6 20000008=5\nbroken line\n2 20000002=1\n";
  folder.Write("profile/leaderboards", kText);
  EXPECT_EQ(GetOwnResults(1000), "2 20000002=1\n6 20000008=5\n");
  EXPECT_EQ(folder.Read("profile/leaderboards"), "6 20000008=5\n2 20000002=1\n");
  EXPECT_EQ(folder.Read("profile/leaderboards.damaged"), kText);

  folder.Write("profile/leaderboards", kText);
  std::filesystem::create_directory(folder.path / "profile/leaderboards.new");  // in the way
  for (int i = 0; i < 2; ++i) EXPECT_NE(GetOwnResults(1000), "");
}

TEST_F(Leaderboards, NothingIsPostedByAPlayerWhoIsNotOnline) {
  kiv::cvar::SetFlagByName("local_leaderboards", "false");
  EXPECT_EQ(OpenSession(), kRequestFailed);
}

}  // namespace
}  // namespace console
