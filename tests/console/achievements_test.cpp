#include "console/achievements.h"

#include <gtest/gtest.h>

#include "console/notify.h"
#include "runtime/ui/overlays.h"
#include "tests/folder.h"

namespace console {
namespace {

struct Achievements : testing::Test {
  // The result that the game looks at: 0 when the award is recorded.
  static uint32_t Award(std::vector<uint32_t> ids, uint32_t user = 0) {
    std::vector<AchievementRecord> records;
    for (const uint32_t id : ids) records.push_back({user, id});
    AsyncBlock block;
    EXPECT_EQ(WriteAchievements(static_cast<uint32_t>(ids.size()), records.data(), &block),
              kStillRunning);
    EXPECT_EQ(block.status, kSuccess);
    return block.result;
  }

  tests::UserFolder folder;
};

TEST_F(Achievements, AreKeptOnce) {
  EXPECT_EQ(Award({13}), 0u);
  EXPECT_EQ(WriteGamerTile(0, 3), kSuccess);
  EXPECT_EQ(Award({4, 13}), 0u);
  EXPECT_EQ(Award({}), 0u);
  EXPECT_EQ(GetAchievements(), (std::vector<uint32_t>{13, 4}));
  EXPECT_EQ(folder.Read("profile/awards"), "achievement 13\npicture 3\nachievement 4\n");
}

TEST_F(Achievements, TheLatestPictureIsThePlayers) {
  const Handle listener = CreateNotificationListener(1);
  const auto is_told = [&] {
    guest::Be<uint32_t> id, parameter;
    return XNotifyGetNext(listener, uint32_t(Notification::kProfileSettings), &id, &parameter);
  };
  for (const uint32_t picture : {3, 5, 3}) {
    EXPECT_EQ(WriteGamerTile(0, picture), kSuccess);
    EXPECT_EQ(GetEarnedPicture(), picture);
    EXPECT_TRUE(is_told());
  }
  WriteGamerTile(0, 3);
  EXPECT_FALSE(is_told()) << "nothing has changed";
  CloseSystemHandle(listener);
}

TEST_F(Achievements, AreCalledByTheTitlesNames) {
  SetAchievementNames({{13, "First win"}});
  EXPECT_EQ(GetAchievementName(13), "First win");
  EXPECT_EQ(GetAchievementName(4), "Number 4");
  kiv::ui::TakeNotices();
  Award({13});
  Award({13, 4});
  EXPECT_EQ(kiv::ui::TakeNotices(), (std::vector<std::string>{"Achievement unlocked: First win",
                                                              "Achievement unlocked: Number 4"}))
      << "once each";
  SetAchievementNames({});
}

TEST_F(Achievements, OutliveADamagedLine) {
  folder.Write("profile/awards",
               "achievement 13\nachievement \x01\nach\npicture 3\nachievement 4\n");
  EXPECT_EQ(Award({5}), 0u);
  EXPECT_EQ(GetAchievements(), (std::vector<uint32_t>{13, 4, 5}));
}

TEST_F(Achievements, AreRefusedWhenTheyCannotBeKept) {
  EXPECT_NE(Award({13}, 1), 0u);
  folder.Write("profile", "");  // in place of the folder
  EXPECT_NE(Award({13}), 0u);
  EXPECT_TRUE(GetAchievements().empty());
}

}  // namespace
}  // namespace console
