#include <gtest/gtest.h>

#include "console/notify.h"
#include "console/statistics.h"
#include "console/user.h"
#include "game/app/class_registration.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"
#include "game/input/pad_state.h"
#include "game/online/leaderboard_view.h"
#include "game/online/stats_reader.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/profile/storage.h"
#include "game/scene/definition.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/screens/game_record_browser_screen.h"
#include "game/screens/leaderboard_screen.h"
#include "game/screens/level_select_screen.h"
#include "game/screens/options_screen.h"
#include "game/screens/play/game_screen.h"
#include "game/screens/play/replay_screen.h"
#include "game/sound/sound_system.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"
#include "game/ui/menu.h"
#include "runtime/file_system.h"
#include "runtime/flags.h"
#include "tests/clock.h"
#include "tests/folder.h"
#include "tests/game/run_frames.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

// A player goes through pages of the sample title.
struct Pages : testing::Test {
  Pages() {
    InitTimers();
    RegisterDefinitionTypes();
    RegisterClasses();
    kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
    LoadSettingsFile();
    LoadGameConfig();
    RefreshUserXuids();
    LoadProfileAtStartup();
    RebuildContentLists();
  }
  ~Pages() override {
    FinishSaving();
    StopFrameWorkers();
    kiv::filesystem::GetFileSystem().Unregister("game:");
    kiv::cvar::SetFlagByName("local_leaderboards", "false");
  }

  void Frames(int count, uint16_t buttons = 0) {
    tests::RunFrames(&clock, 1 / 60.0, count, {buttons, 0, 0, 0, 0, 0, 0});
  }
  void Press(uint16_t button) {
    Frames(1, button);
    Frames(30);
  }
  template <class T>
  RefPtr<T> Show(const char* name) {
    ShowScreenByName(name);
    Frames(70);
    return static_cast<T*>(GetShownScreen().get());
  }

  tests::StoppedClock clock;
  const tests::UserFolder user;
};

std::string TextOf(const RefPtr<SceneNode>& layout, int row) {
  return static_cast<Layout*>(layout.get())->GetText(row)->text.utf8();
}

TEST_F(Pages, OptionsChangeAtOnceAndGoBack) {
  const auto options = Show<OptionsScreen>("data\\screens\\settings.scr");
  ASSERT_TRUE(options && options->carousel);
  const float loud = SoundGetMusicVolume();
  Frames(30, kPadLeft);
  EXPECT_LT(GetMusicLevel(), 0.5f) << "a volume moves while the button is held";
  EXPECT_LT(SoundGetMusicVolume(), loud);
  EXPECT_EQ(GetSoundLevel(), 1);
  Press(kPadDown);
  Press(kPadLeft);
  EXPECT_LT(GetSoundLevel(), 1);
  EXPECT_GT(GetSoundLevel(), 0.9f) << "from where it was";
  Press(kPadDown);
  const bool follows = TestSaveOption(SaveData::kCursorFollows);
  const std::string text = TextOf(options->switches[0], 0);
  Press(kPadRight);
  EXPECT_NE(TestSaveOption(SaveData::kCursorFollows), follows);
  EXPECT_NE(TextOf(options->switches[0], 0), text);

  Press(kPadY);
  ASSERT_TRUE(options->CurrentChild());
  Press(kPadA);
  EXPECT_FALSE(options->CurrentChild());
  EXPECT_EQ(GetMusicLevel(), 1);
  EXPECT_EQ(SoundGetMusicVolume(), loud);
  EXPECT_EQ(TextOf(options->switches[0], 0), text);
}

TEST_F(Pages, MenusSideBySideKeepTheirPlacesAndTheirPlayers) {
  const auto page = Show<ScreenBase>("data\\screens\\main.scr");
  ASSERT_EQ(page->menus.size(), 2u);
  const auto place = [&](int menu) { return Float3(page->menus[menu]->node->local.position()); };
  const auto size = [&](int menu) { return page->menus[menu]->items[1].label->local.m[0][0]; };
  const auto stands_out = [&](int menu) {
    const Menu& each = *page->menus[menu];
    return each.items[each.selected].label->colour.b == each.selected_colour.b;
  };
  const Float3 left = place(0), right = place(1);
  EXPECT_LT(left.x, right.x);
  EXPECT_GT(size(0), size(1));
  EXPECT_TRUE(stands_out(0) && !stands_out(1));
  Press(kPadRightShoulder);
  Frames(20);
  EXPECT_TRUE(stands_out(1) && !stands_out(0));
  EXPECT_EQ(page->selected_menu, 1);
  EXPECT_EQ(place(0), left);
  EXPECT_EQ(place(1), right);
  EXPECT_LT(size(0), size(1));

  Press(kPadDown);
  Press(kPadA);
  Frames(70);
  ASSERT_NE(GetShownScreen(), page);
  Press(kPadB);
  EXPECT_EQ(GetShownScreen(), page);
  EXPECT_EQ(page->selected_menu, 1);
  EXPECT_EQ(page->menus[1]->selected, 1u) << "the player comes back to where they were";
}

TEST_F(Pages, MatchesAreForPlayersWhoMayPlayWithOthers) {
  const auto page = Show<ScreenBase>("data\\screens\\main.scr");
  const RefPtr<GameScreen> match = new GameScreen;
  match->SetMode(PlayMode::kGuest);
  ShowScreen(match);
  EXPECT_FALSE(page->CurrentChild()) << "the system tells who isn't online";
  kiv::cvar::SetFlagByName("local_leaderboards", "true");
  ShowScreen(match);
  EXPECT_EQ(GetShownScreen(), page);
  ASSERT_TRUE(page->CurrentChild());
  EXPECT_STREQ(page->CurrentChild()->name(), "data\\screens\\privilege_needed.scr");
}

TEST_F(Pages, PuzzlesOpenInGroups) {
  const auto page = Show<LevelSelectScreen>("data\\screens\\levels.scr");
  ASSERT_TRUE(page && page->groups);
  ASSERT_EQ(page->groups->items.size(), 2u);
  const auto is_locked = [&](int group) {
    return static_cast<Layout*>(page->groups->items[group].get())->pictures[0].visuals[0]->visible;
  };
  EXPECT_FALSE(is_locked(0));
  EXPECT_TRUE(is_locked(1));
  Press(kPadRight);
  EXPECT_EQ(page->groups->current, 1);
  Press(kPadA);
  EXPECT_EQ(GetShownScreen().get(), page.get()) << "nobody gets in yet";

  for (uint32_t stage = 0; stage < 4; ++stage) RaisePuzzleScore(stage, 1000 + stage);
  page->SelectEntry(3);
  EXPECT_EQ(page->groups->current, 0);
  EXPECT_FALSE(is_locked(1));
  const auto puzzles = static_cast<Layout*>(page->groups->items[0].get())->GetCarousel(0);
  EXPECT_EQ(puzzles->current, 3);
  EXPECT_EQ(TextOf(puzzles->items[3], 1), "1,003");
  EXPECT_EQ(TextOf(puzzles->items[4], 1), "");

  const Float3 place = page->groups->local.position();
  NotifyShownScreen(uint32_t(console::Notification::kStorageDevices), 0);
  EXPECT_EQ(Float3(page->groups->local.position()), place) << "it was built anew";
  EXPECT_TRUE(page->groups->visible);

  page->SelectEntry(3);
  Press(kPadA);
  EXPECT_EQ(GetShownScreen()->parameter, 3u);

  page->SelectEntry(10);
  EXPECT_EQ(page->groups->current, 1) << "the last one that is shown";
}

TEST_F(Pages, ErasesTheRecordingThatIsChosen) {
  SelectStorageDevice(1, false);
  const char* const names[] = {"game_1", "game_2", "notes", "game_3"};
  for (const char* const name : names) {
    const WideText<40> title(name);
    ASSERT_TRUE(WriteContentFile(name, title.c_str(), "x", 1));
  }
  const auto page = Show<GameRecordBrowserScreen>("data\\screens\\history.scr");
  ASSERT_TRUE(page && page->carousel);
  ASSERT_EQ(page->saved.size(), 3u) << "other things aren't listed";
  for (const uint16_t button : {kPadDown, kPadDown, kPadUp}) Frames(2, button), Frames(2);
  EXPECT_EQ(page->carousel->current, 1) << "quick presses count, too";
  const std::string chosen = TextOf(page->carousel->GetCurrentItem(), 0);
  Press(kPadY);
  ASSERT_TRUE(page->CurrentChild());
  EXPECT_EQ(page->saved.size(), 3u);
  Press(kPadA);
  EXPECT_FALSE(page->CurrentChild());
  ASSERT_EQ(page->saved.size(), 2u);
  for (const auto& entry : page->carousel->items) EXPECT_NE(TextOf(entry, 0), chosen);

  Press(kPadX);
  EXPECT_EQ(page->source, GameRecordBrowserScreen::Source::kLeaderboard);
  EXPECT_TRUE(page->layout->GetText(0)->visible) << "why the list is empty";
  Press(kPadX);
  EXPECT_EQ(page->source, GameRecordBrowserScreen::Source::kSolutions);
  EXPECT_EQ(page->solutions.size(), 1u) << "others have to be bought";
  for (const uint16_t button : {kPadX, kPadDown}) Press(button);
  Frames(1, kPadA);
  ASSERT_NE(GetShownScreen(), page);
  EXPECT_STREQ(static_cast<ReplayScreen*>(GetShownScreen().get())->content.file_name,
               page->saved[1].file_name);
}

TEST_F(Pages, LeaderboardsShowThePlayersResult) {
  kiv::cvar::SetFlagByName("local_leaderboards", "true");
  Be<uint64_t> nonce;
  Be<console::Handle> session;
  char info[64];
  ASSERT_EQ(console::CreateStatsSession(0, 0, 0, 1, &nonce, info, &session), console::kSuccess);
  console::PropertyRecord score;
  score.id = 0x20000002;
  score.value.type = console::ValueType::kInt64;
  score.value.int64 = 31'200;
  const console::StatsWriteView result{3u, 1u, &score};
  ASSERT_EQ(console::WriteStats(session, console::GetLocalPlayerId(), 1, &result),
            console::kSuccess);
  console::CloseSystemHandle(session);
  console::AddMatchResult(4);
  console::AddMatchResult(3);

  Show<ScreenBase>("data\\screens\\main.scr");
  const auto page = Show<LeaderboardScreen>("data\\screens\\leaderboards.scr");
  ASSERT_TRUE(page && page->carousel);
  ASSERT_EQ(page->views.size(), 9u);
  LeaderboardView* const view = page->views[0].get();
  const auto wait = [&](const LeaderboardView* reader) {
    while (reader->reading) Frames(1);
  };
  for (int filter = 0; filter < 3; ++filter) {
    wait(view);
    EXPECT_EQ(view->ranks[0]->text.utf8(), "1");
    EXPECT_EQ(view->scores[0]->text.utf8(), "31,200");
    EXPECT_EQ(view->scores[1]->text.utf8(), "");
    EXPECT_EQ(view->notice->text.utf8(), "");
    EXPECT_EQ(view->names[0]->colour.b, GetGameConfig()->leader_own_row_color.b);
    EXPECT_EQ(view->GetSelectedPlayer(), console::GetLocalPlayerId());
    Press(kPadDown);  // there is no other player to go to
    EXPECT_EQ(view->GetSelectedPlayer(), console::GetLocalPlayerId());
    Press(kPadA);
  }
  for (int i = 0; i < 3; ++i) view->CycleFilter();
  wait(view);
  EXPECT_TRUE(view->readers[view->shown_reader]->friends_only) << "as the last of them wants it";

  LeaderboardView* const matches = page->views[8].get();
  matches->StartRead();
  wait(matches);
  EXPECT_EQ(matches->scores[0]->text.utf8(), "7");

  Press(kPadRight);
  EXPECT_EQ(page->carousel->current, 1);
  Press(kPadB);
  EXPECT_NE(GetShownScreen().get(), page.get()) << "also while it reads";
}

// More players than are read at once.
TEST_F(Pages, LeaderboardsLeadToTheLastPlayerAndBack) {
  kiv::cvar::SetFlagByName("local_leaderboards", "true");
  std::string players;
  for (int i = 1; i <= 100; ++i) players += "@" + std::to_string(i) + " A\n3 20000002=5\n";
  user.Write("profile/players", players);
  user.Write("profile/leaderboards", "3 20000002=1\n");
  const auto page = Show<LeaderboardScreen>("data\\screens\\leaderboards.scr");
  LeaderboardView* const view = page->views[0].get();
  view->SetFilter(LeaderboardView::Filter::kTop);
  view->StartRead();
  const auto go = [&](uint16_t button) {
    for (int i = 0; i < 110; ++i) {
      while (view->reading) Frames(1);
      Frames(1, button);
      Frames(1);
    }
  };
  go(kPadDown);
  EXPECT_EQ(view->GetSelectedPlayer(), console::GetLocalPlayerId());
  go(kPadUp);
  EXPECT_EQ(view->GetSelectedPlayer(), 1u);
  Frames(1, kPadY);
  while (view->reading) Frames(1);
  EXPECT_EQ(view->GetSelectedPlayer(), console::GetLocalPlayerId());
  view->SetFilter(LeaderboardView::Filter::kTop);
  view->StartRead();
  while (view->reading) Frames(1);
  EXPECT_EQ(view->GetSelectedPlayer(), 1u);
}

}  // namespace
}  // namespace tavrin
