#include "game/profile/save_data.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstring>

#include "console/time.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/profile/achievements.h"
#include "game/profile/catalogue.h"
#include "game/profile/player_refresh.h"
#include "game/profile/purchases.h"
#include "game/sound/sound_system.h"
#include "tests/folder.h"
#include "tests/system.h"

namespace tavrin {
namespace {

constexpr char kFile[] = "profile/63E83FFF";

struct Progress : testing::Test {
  tests::UserFolder folder;
  SaveData& save = *GetSaveData();

  Progress() {
    InitTimers();
    RefreshUserXuids();
    LoadProfileAtStartup();
  }
  ~Progress() { WaitForThreads(); }

  // Awards are given on threads of their own.
  static void WaitForThreads() {
    constexpr title::Global<Atomic<uint32_t>> kAwardsUnderWay{0x826F3CB4};
    while (*kAwardsUnderWay) console::SleepMilliseconds(1);
    FinishSaving();
  }
  static void WaitForQuestion() {
    while (!IsSavePromptPending()) console::SleepMilliseconds(1);
  }
  void BlockDisk() { folder.Write("profile/63E83FFF.new/file", ""); }
  void FreeDisk() { std::filesystem::remove_all(folder.path / "profile/63E83FFF.new"); }

  uint32_t ReadCredits() {
    return reinterpret_cast<const SaveData*>(folder.Read(kFile).data())->credits;
  }
};

TEST_F(Progress, BeginsWithWhatEverybodyHas) {
  const auto* const bytes = reinterpret_cast<const uint8_t*>(&save);
  const uint8_t start[] = {0,    0,    0, 11, 0, 0, 0, 0, 0, 0, 0, 0, 0x00, 0xFF,
                           0xF8, 0x01, 0, 0,  0, 0, 0, 0, 0, 0, 0, 0, 0,    1};
  EXPECT_EQ(std::memcmp(bytes, start, sizeof start), 0);
  EXPECT_EQ(bytes[450], 0x7F);
  EXPECT_EQ(bytes[459], 0x0F);
  EXPECT_EQ(CountThemeList(), 1);
  EXPECT_TRUE(OwnsTheme(23));
  EXPECT_FALSE(OwnsTheme(64 + 11));
  EXPECT_EQ(GetMusicLevel(), 1);
}

TEST_F(Progress, IsThereAgainAfterTheNextStart) {
  AddCredits(99'999'998);
  AddCredits(5);
  RaisePuzzleScore(95, 300);
  RaisePuzzleScore(95, 200);
  RaisePuzzleScore(96, 1);
  SetMusicLevel(0.5f);
  SetSoundLevel(0.25f);
  WaitForThreads();
  save = SaveData();
  SoundSetMusicVolume(0);
  LoadProfileAtStartup();
  EXPECT_GT(SoundGetMusicVolume(), 0);
  EXPECT_EQ(save.credits, 99'999'999u);
  EXPECT_EQ(GetPuzzleScore(95), 300u);
  EXPECT_EQ(SumPuzzleScores(), 300u);
  EXPECT_NEAR(GetMusicLevel(), 0.5f, 0.001f);
  EXPECT_NEAR(GetSoundLevel(), 0.25f, 0.001f);
  EXPECT_EQ(FindTuningValue("total_score")->value, 300);
  EXPECT_EQ(FindTuningValue("cleared_96")->value, 1);
  EXPECT_NEAR(FindTuningValue("music_level")->value, 5, 0.001);
}

TEST_F(Progress, IsKeptWhenPlayersChange) {
  AddCredits(7);
  OnActiveUserChanged();
  EXPECT_EQ(save.credits, 7u);
}

TEST_F(Progress, OfAnotherVersionIsNotTakenButKept) {
  SaveData stored;
  stored.credits = 5u;
  stored.themes = {};
  const auto write = [&](size_t size) {
    folder.Write(kFile, {reinterpret_cast<const char*>(&stored), size});
    LoadProfileAtStartup();
  };
  write(sizeof stored);
  EXPECT_EQ(save.credits, 5u);
  EXPECT_FALSE(OwnsTheme(0));
  EXPECT_TRUE(OwnsTheme(11)) << "everybody's";
  write(sizeof stored - 1);
  EXPECT_EQ(save.credits, 0u);
  stored.version = 10;
  write(sizeof stored);
  EXPECT_EQ(save.credits, 0u);
  FinishSaving();
  EXPECT_EQ(folder.Read("profile/63E83FFF.damaged").size(), sizeof stored - 1);
  EXPECT_EQ(folder.Read("profile/63E83FFF.damaged2").size(), sizeof stored);
  EXPECT_EQ(ReadCredits(), 0u);
}

TEST_F(Progress, ThatCannotBeReadOnceIsNotReplaced) {
  AddCredits(7);
  FinishSaving();
  const auto file = folder.path / kFile;
  std::filesystem::rename(file, folder.path / "away");
  std::filesystem::create_directory(file);
  LoadProfileAtStartup();
  EXPECT_EQ(save.credits, 0u);
  std::filesystem::remove(file);
  std::filesystem::rename(folder.path / "away", file);
  FinishSaving();
  EXPECT_EQ(ReadCredits(), 7u);
  LoadProfileAtStartup();
  AddCredits(1);
  FinishSaving();
  EXPECT_EQ(ReadCredits(), 8u);
}

TEST_F(Progress, ThePlayerIsAskedWhenItCanNotBeSaved) {
  BlockDisk();
  AddCredits(1);
  StartSaveWorker();
  WaitForQuestion();
  AddCredits(1);  // meanwhile
  RequestSaveRetry();
  WaitForQuestion();
  FreeDisk();
  RequestSaveRetry();
  FinishSaving();
  EXPECT_EQ(ReadCredits(), 2u) << "the newest progress, not that of the first attempt";

  BlockDisk();
  AddCredits(1);
  StartSaveWorker();
  WaitForQuestion();
  FreeDisk();
  CancelSaveRetry();
  EXPECT_FALSE(IsSavePromptPending());
  StartSaveWorker();  // at once, before the thread has heard of the answer
  FinishSaving();
  EXPECT_EQ(ReadCredits(), 3u);
}

TEST_F(Progress, TheEndWaitsForTheDiskButForNobodysAnswer) {
  BlockDisk();
  StartSaveWorker();
  WaitForQuestion();
  FinishSaving();
  EXPECT_FALSE(IsSavePromptPending());
}

// No question comes up: that tells the player that the game is saved.
void SaveAndKill(tests::UserFolder& folder, int rounds) {
  folder.Share();
  static auto* const told = static_cast<std::atomic<uint32_t>*>(tests::GetSharedMemory());
  *told = 0;
  for (int round = 0; round < rounds; ++round) {
    tests::RunAndKill([&](int) {
      AddCredits(1);
      StartSaveWorker();
      GetSaveData()->best_scores[3] = +GetSaveData()->credits;
      StartSaveWorker();
      FinishSaving();
      *told = GetSaveData()->credits;
      return !IsSavePromptPending();
    });
    LoadProfileAtStartup();
    const uint32_t credits = GetSaveData()->credits;
    ASSERT_GE(credits, *told) << "in round " << round;
    ASSERT_LE(credits, *told + 1);
    ASSERT_GE(GetPuzzleScore(3), *told);
  }
}
TEST_F(Progress, LosesNothingWhenTheProcessIsKilled) { SaveAndKill(folder, tests::kKills); }
// By hand: tests --gtest_also_run_disabled_tests --gtest_filter=*InAThousandKills
TEST_F(Progress, DISABLED_LosesNothingInAThousandKills) { SaveAndKill(folder, 1000); }

TEST_F(Progress, CountsGames) {
  StatTable game{};
  game[kStatScore] = 500;
  game[kStatBestScore] = 500;
  game[kStatBestChain] = 7;
  RaiseBestScore(500);
  MergeSaveStats(game);
  EXPECT_EQ((*GetTotalStatistics())[kStatBestScore], 500u) << "not added once more";
  RecordBestGameStats(game);
  game[kStatScore] = 400;
  game[kStatBestChain] = 9;
  MergeSaveStats(game);
  RecordBestGameStats(game);
  EXPECT_EQ((*GetTotalStatistics())[kStatScore], 900u);
  EXPECT_EQ((*GetTotalStatistics())[kStatBestChain], 9u);
  EXPECT_EQ((*GetBestGameStatistics())[kStatBestChain], 7u) << "of the best game";
  for (const uint32_t score : {600, 550}) RaiseBestScore(score);
  EXPECT_EQ((*GetTotalStatistics())[kStatBestScore], 600u);
  game[kStatScore] = StatTable::kMost;
  MergeSaveStats(game);
  EXPECT_EQ((*GetTotalStatistics())[kStatScore], StatTable::kMost) << "tables show no more";

  void (*const matches[])() = {CountRankedWin, CountRankedLoss, CountWin, CountLoss};
  for (uint32_t i = 0; i < 4; ++i) {
    matches[i]();
    EXPECT_EQ((*GetTotalStatistics())[kStatRankedWins + i], 1u);
  }
}

TEST_F(Progress, AwardsSurviveTheDefaultOptions) {
  CountRankedWin();  // a first win
  WaitForThreads();
  EXPECT_TRUE(IsAchievementRecorded(13));
  ToggleSaveOption(SaveData::kVibration);
  EXPECT_FALSE(TestSaveOption(SaveData::kVibration));
  RestoreDefaultOptions();
  EXPECT_TRUE(TestSaveOption(SaveData::kVibration));
  EXPECT_TRUE(IsAchievementRecorded(13));
  EXPECT_FALSE(IsAchievementRecorded(4)) << "it can still be earned";
}

// The console may be unable to keep them for a while.
TEST_F(Progress, RefusedAwardsWaitForTheirPlayer) {
  const auto refuse = [&](Award award) {
    folder.Write("profile/awards.new/file", "");
    AwardAchievementAsync(award);
    WaitForThreads();
    std::filesystem::remove_all(folder.path / "profile/awards.new");
  };
  refuse(kAwardGoal);
  refuse(kAwardChainOf3);
  EXPECT_EQ(CountWaitingAwards(), 2u);
  EXPECT_FALSE(IsAchievementRecorded(kAwardGoal));
  EXPECT_TRUE(SendWaitingAwards());
  EXPECT_EQ(CountWaitingAwards(), 0u);
  EXPECT_TRUE(IsAchievementRecorded(kAwardGoal) && IsAchievementRecorded(kAwardChainOf3));

  refuse(kAwardAllHands);
  EXPECT_EQ(CountWaitingAwards(), 1u);
  OnActiveUserChanged();
  EXPECT_EQ(CountWaitingAwards(), 0u) << "the next player hasn't earned it";
}

struct Shop : Progress {
  GameConfig& config = *GetGameConfig();

  Shop() {
    for (const uint32_t number : {7u, 1u, 70u}) {
      ThemeRecord theme;
      theme.unlock_index = number;
      theme.price = 100u;
      config.themes.push_back(theme);
    }
    config.stages.resize(12);
    for (uint32_t i = 0; i < 12; ++i) {
      config.stages[i].stage_number = i;
      config.stages[i].stage_price = 10u;
    }
    config.picture_offers.resize(2);
    config.picture_offers[0].price = 20u;
    config.picture_offers[1].price = 30u;
    RebuildContentLists();
  }
};

TEST_F(Shop, TakesThePriceOnce) {
  AddCredits(99);
  BuyTheme(7);
  EXPECT_FALSE(OwnsTheme(7)) << "one is missing";
  AddCredits(1);
  BuyTheme(7);
  EXPECT_TRUE(OwnsTheme(7));
  EXPECT_EQ(save.credits, 0u);
  AddCredits(150);
  BuyTheme(7);
  EXPECT_EQ(save.credits, 150u);
  EXPECT_EQ(FindTuningValue("credits")->value, 150);
  BuyTheme(70);  // the progress has no place for it
  BuyTheme(3);   // there is no such theme
  BuySolution(11);
  BuySolution(12);
  BuyPicture(1);
  BuyPicture(2);
  EXPECT_EQ(save.credits, 110u);
  EXPECT_TRUE(OwnsSolution(11));
  EXPECT_TRUE(OwnsPicture(1));
  WaitForThreads();
  EXPECT_FALSE(IsAchievementRecorded(kAwardAllThemes));
}

TEST_F(Shop, OffersTheThemesThatThePlayerOwnsForTheList) {
  EXPECT_EQ(NextOwnedTheme(7), 7u) << "nothing is owned";
  save.themes.Set(1);
  save.themes.Set(7);
  EXPECT_EQ(NextOwnedTheme(7), 1u);
  EXPECT_EQ(NextOwnedTheme(1), 7u);
  EXPECT_EQ(PreviousOwnedTheme(1), 7u);
  EXPECT_EQ(PreviousOwnedTheme(99), 7u);
  ReplaceByNextTheme(0);
  EXPECT_EQ(GetThemeList()[0], 7) << "from a theme that is gone on to the second one";
  ReplaceByPreviousTheme(0);
  EXPECT_EQ(GetThemeList()[0], 1);
  ReplaceByNextTheme(1);  // there is no such place
  EXPECT_EQ(CountThemeList(), 1);
}

TEST_F(Shop, PuzzlesOpenInGroupsOfFive) {
  EXPECT_TRUE(IsPuzzleGroupOpen(0));
  EXPECT_FALSE(IsPuzzleGroupOpen(1));
  for (const uint32_t stage : {0u, 1u, 2u, 4u}) {
    EXPECT_FALSE(IsPuzzleGroupOpen(1));
    RaisePuzzleScore(stage, 5);
  }
  EXPECT_TRUE(IsPuzzleGroupOpen(1));
  EXPECT_FALSE(IsPuzzleGroupOpen(2));
  EXPECT_FALSE(IsPuzzleGroupOpen(3)) << "behind the last one";
  EXPECT_EQ(GetPuzzleGroup(9), 1u);
  EXPECT_EQ(NextPuzzle(11), 0u);
  EXPECT_EQ(PreviousPuzzle(0), 11u);
  EXPECT_EQ(CountSolvedPuzzles(), 4u);
}

// And not only when the program ends, which it may never come to.
TEST_F(Shop, WhateverChangesIsKeptAtOnce) {
  AddCredits(500);
  constexpr std::pair<const char*, void (*)()> kChanges[] = {
      {"a volume", [] { SetMusicLevel(0.5f); }},
      {"an option", [] { ToggleSaveOption(SaveData::kVibration); }},
      {"a theme", [] { BuyTheme(7); }},
      {"a picture", [] { BuyPicture(1); }},
      {"a solution", [] { BuySolution(11); }},
      {"a puzzle", [] { RaisePuzzleScore(3, 100); }},
      {"a win", CountWin}};
  for (const auto& [what, change] : kChanges) {
    change();
    WaitForThreads();  // a win may bring an award, which is noted, too
    const auto is_kept = [&] {
      const std::string bytes = folder.Read(kFile);
      std::scoped_lock guard(SaveLock());
      return bytes.size() == sizeof save && std::memcmp(bytes.data(), &save, sizeof save) == 0;
    };
    for (int i = 0; i < 2000 && !is_kept(); ++i) console::SleepMilliseconds(1);
    EXPECT_TRUE(is_kept()) << what;
  }
}

TEST_F(Shop, PackagesOpenTheirFirstGroupOfPuzzles) {
  config.stages.resize(10);
  std::string stages;
  for (int i = 0; i < 10; ++i)
    stages += std::to_string(i) + " = { stage_number = " + std::to_string(15 + i) + " } ";
  folder.Write("additions/moon/files/manifest.cfg", "stages = { " + stages + "}");
  RefreshContentPacks();
  RebuildContentLists();
  EXPECT_TRUE(IsPuzzleGroupOpen(2));
  EXPECT_FALSE(IsPuzzleGroupOpen(3));
  for (uint32_t stage = 15; stage < 19; ++stage) RaisePuzzleScore(stage, 5);
  EXPECT_TRUE(IsPuzzleGroupOpen(3)) << "numbers 10 to 14 are missing";
  std::filesystem::remove_all(folder.path / "additions");
  RefreshContentPacks();
}

TEST_F(Shop, SellsWhatPackagesBring) {
  folder.Write("additions/moon/files/manifest.cfg",
               "themes = { 0 = \"data\\themes\\moon.cfg\" }\n"
               "stages = { 0 = { stage_number = 15 } 1 = { stage_number = 16 } }");
  folder.Write("additions/moon/files/data/themes/moon.cfg", "unlock_index = 5 price = 1");
  RefreshContentPacks();
  RebuildContentLists();
  EXPECT_EQ(GetThemeCount(), 4u);
  EXPECT_EQ(GetTheme(5)->price, 1u);
  ASSERT_TRUE(GetPuzzle(16));
  std::filesystem::remove_all(folder.path / "additions");
  RefreshContentPacks();
  RebuildContentLists();
  EXPECT_EQ(GetThemeCount(), 3u);
  EXPECT_FALSE(GetPuzzle(16));
}

}  // namespace
}  // namespace tavrin
