#include "game/online/leaderboard_publisher.h"

#include <gtest/gtest.h>

#include "console/user.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/profile/player_refresh.h"
#include "game/profile/save_data.h"
#include "runtime/flags.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

TEST(LeaderboardPublisher, ShowsTheBestOfAllAndOfFriends) {
  const tests::UserFolder folder;
  kiv::cvar::SetFlagByName("local_leaderboards", "true");
  InitTimers();
  RefreshUserXuids();
  LoadProfileAtStartup();
  folder.Write("profile/leaderboards", "5 20000001=3\n");  // the longest chain
  folder.Write("profile/players", "@1234 Bella\n5 20000001=7\n");
  {
    const RefPtr<LeaderboardPublisher> publisher = new LeaderboardPublisher;
    publisher->Start();
    for (const char* const list : {"rank_list_on", "player_list_on"})
      GetOrCreateTuningValue(list)->Set(1);
    publisher->Update(0);
    const auto text = [](const char* value) {
      return std::string(GetOrCreateTuningValue(value)->text.c_str());
    };
    char own[console::kGamerNameSize];
    console::GetUserGamerName(0, own, sizeof own);
    EXPECT_EQ(text("rank_name_1"), "Bella");
    EXPECT_EQ(text("rank_name_2"), own);
    EXPECT_EQ(text("player_list_name_1"), own) << "friends, and the player";
    EXPECT_EQ(text("player_list_name_2"), "");

    EXPECT_EQ(publisher->best_values.panel->value, 1);
    SetSaveOption(SaveData::kRankings, false);
    publisher->Update(0);
    EXPECT_EQ(publisher->best_values.panel->value, 0) << "the player doesn't want to see them";
  }
  kiv::cvar::SetFlagByName("local_leaderboards", "false");
}

}  // namespace
}  // namespace tavrin
