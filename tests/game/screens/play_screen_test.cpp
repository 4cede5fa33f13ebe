#include "console/notify.h"
#include "console/time.h"
#include "game/board/board_replay.h"
#include "game/board/hand_card_row.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/app_state.h"
#include "game/engine/memory_stream.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/profile/achievements.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/profile/storage.h"
#include "game/render/render_context.h"
#include "game/scene/game_object.h"
#include "game/screens/level_select_screen.h"
#include "game/screens/play/replay_screen.h"
#include "game/screens/play/timed_play_screen.h"
#include "game/sound/sound_group.h"
#include "game/sound/sound_system.h"
#include "game/ui/carousel.h"
#include "game/ui/countdown_node.h"
#include "game/ui/item_list.h"
#include "game/ui/layout.h"
#include "runtime/flags.h"
#include "tests/game/board/board_in_play.h"
#include "tests/game/board/card_player.h"
#include "tests/game/screens/picture_reader.h"
#include "tests/game/screens/title_in_play.h"

namespace tavrin {
namespace {

bool IsOn(const char* value) { return GetOrCreateTuningValue(value)->value == 1; }

struct PlayScreen : tests::TitleInPlay {
  PlayScreen() { SetSaveOption(SaveData::kLessonsDone, true); }

  // In place of the service that reads the pads.
  void AfterPads() override {
    if (by_keyboard) {
      auto* const pad = const_cast<PadState*>(GetUserPadState(0));
      pad->buttons = pad->buttons | PadState::kByKeyboard;
    }
    const auto* const game = static_cast<GameScreen*>(GetActiveGameScreen());
    if (game && game->board && game->board->replay) game->board->replay->Update();
  }
  template <class Screen = GameScreen>
  RefPtr<Screen> Show(const char* name) {
    ShowScreenByName(name);
    return static_cast<Screen*>(GetShownScreen().get());
  }
  void WaitFor(const GameScreen& game, PlayState state) {
    for (int frame = 0; frame < 1500 && game.state != state; ++frame) Frames(1);
    ASSERT_EQ(game.state, state);
  }
  // Starts the game as a player would. Returns once the cards have been dealt.
  void Begin(const GameScreen& game) {
    Frames(1);
    if (game.state != PlayState::kResults) WaitFor(game, PlayState::kReady);
    Frames(1);
    Press(kPadA);
    EXPECT_EQ(game.state, PlayState::kDealing);
    WaitFor(game, PlayState::kPlaying);
    Frames(1);
  }
  RefPtr<GameScreen> BeginPuzzle(uint32_t puzzle = 1) {
    const RefPtr<GameScreen> game = new GameScreen;
    game->SetName("puzzle");
    game->SetMode(PlayMode::kPuzzles);
    ShowScreen(game.get(), puzzle);
    Begin(*game);
    EXPECT_EQ(game->board->puzzle, puzzle);
    return game;
  }
  static RefPtr<ReplayScreen> Watch(BoardReplay* game) {
    MemoryStream stream;
    game->SerializeThrough(&stream);
    auto* const recording = static_cast<uint8_t*>(TrackedNew(stream.size));
    std::memcpy(recording, stream.data, stream.size);
    const RefPtr<ReplayScreen> replay = new ReplayScreen;
    replay->SetName("replay");
    replay->SetRecording(recording, stream.size);
    ShowScreen(replay.get());
    return replay;
  }
  // On the page where they are listed.
  static int32_t ChosenPuzzle() {
    const auto* const list = static_cast<LevelSelectScreen*>(GetShownScreen().get());
    return static_cast<Layout*>(list->groups->GetCurrentItem().get())->GetCarousel(0)->current;
  }
  static void Pile(const GameScreen& game, int rows) {
    std::vector<std::string> stack;
    for (int i = 0; i < rows; ++i) stack.push_back(i % 2 ? "T1 Q2 A3 J4 K1" : "K2 J3 T4 Q1 A2");
    tests::LayCards(game.board, stack);
  }
  void EndByHeight(const GameScreen& game) {
    Pile(game, 11);
    WaitFor(game, PlayState::kClosing);
  }

  bool by_keyboard = false;
};

TEST_F(PlayScreen, OneGameFollowsTheOther) {
  tests::PictureReader picture;
  const auto game = Show("data\\screens\\play.scr");
  WaitFor(*game, PlayState::kReady);
  Frames(1);
  EXPECT_TRUE(IsOn("play_overlay"));
  for (uint32_t games = 1; games <= 2; ++games) {
    Begin(*game);
    EXPECT_TRUE(IsOn("hud_all"));
    EXPECT_FALSE(IsOn("play_overlay") || IsOn("closing_overlay"));
    EXPECT_EQ(game->board->score, 0u);
    EXPECT_TRUE(game->music && game->music->HasStarted());

    const std::string text = picture.Read();
    game->board->StartGoal();
    Frames(60);
    EXPECT_TRUE(picture.Sees("250") && picture.Sees("\n15\n")) << "its points and seconds";
    tests::LayCards(game->board, {"T1 T2 T3 K4 J1", "J1 Q2 A3 Q4 K2"});
    Frames(100);
    EXPECT_GT(game->board->score, 0u);
    game->board->SetScore(0);
    Frames(60);
    EXPECT_EQ(picture.Read(), text) << "nothing of the goal is left";
    game->board->SetScore(games == 1 ? 500 : 300);
    EndByHeight(*game);
    WaitFor(*game, PlayState::kResults);
    EXPECT_TRUE(IsOn("closing_overlay"));
    EXPECT_FALSE(IsOn("hud_all"));
    Frames(60);
    EXPECT_TRUE(
        picture.Sees(games == 1 ? "stat_score | 500 | 500 | 500" : "stat_score | 300 | 500 | 800"))
        << picture.Read();
    EXPECT_EQ(picture.Sees("your_best"), games == 1);
  }
  const StatRows rows = GetPlayStatRows();
  Frames(1200, kPadDown);
  EXPECT_TRUE(picture.Sees(StatLabelKey(rows.rows[rows.count - 1]))) << "the last one";
  Press(kPadB);
  Frames(90);
  EXPECT_NE(GetShownScreen().get(), game.get());
  EXPECT_FALSE(IsOn("closing_overlay"));
}

TEST_F(PlayScreen, StandsStillWhileItIsPaused) {
  const auto game = Show("data\\screens\\play.scr");
  Begin(*game);
  const auto height = [&] { return game->board->StackHeight(); };
  const float before = height();
  Press(kPadStart);
  ASSERT_TRUE(game->CurrentChild());
  EXPECT_STREQ(game->CurrentChild()->name(), "data\\screens\\pause.scr");
  const double time = TimerGetTime();
  Frames(600);
  EXPECT_NEAR(height(), before, 0.01f);
  EXPECT_EQ(TimerGetTime(), time);
  EXPECT_TRUE(game->music->paused);
  Press(kPadY);
  ASSERT_STREQ(GetActiveScreen()->name(), "data\\screens\\leave_game.scr");
  Press(kPadB);
  ASSERT_STREQ(GetActiveScreen()->name(), "data\\screens\\pause.scr");
  Press(kPadB);
  EXPECT_FALSE(game->CurrentChild() || game->music->paused);
  Frames(60);
  EXPECT_GT(TimerGetTime(), time);

  // After leaving from there, the menus must not be frozen, nor as quiet as near the end of a game.
  tests::LayCards(game->board, std::vector<std::string>(9, "T1 Q2 A3 J4 K1"));
  Frames(20);
  EXPECT_LT(SoundGetEffectsVolume(), GetSettings()->effects_volume);
  NotifyShownScreen(uint32_t(console::Notification::kInputDevices), 0);
  Frames(1);
  ASSERT_TRUE(game->CurrentChild()) << "there is no controller";
  game->OnCommand("quit_play");
  Frames(90);
  EXPECT_NE(GetShownScreen().get(), game.get());
  EXPECT_FALSE(TimerIsPaused());
  EXPECT_EQ(SoundGetEffectsVolume(), GetSettings()->effects_volume);
  const int32_t menu = GetShownScreen()->selected_menu;
  Press(0, kPadRightShoulder);
  EXPECT_EQ(GetShownScreen()->selected_menu, menu) << "another pad has no say";
}

TEST_F(PlayScreen, TellsTheLevelAndChains) {
  tests::PictureReader picture;
  const auto game = Show("data\\screens\\play.scr");
  Begin(*game);
  game->board->SetLevel(5);
  tests::LayCards(game->board, {"-- K3 K4 J1 --", "K1 Q1 Q2 Q3 K2"});
  Frames(60);
  EXPECT_TRUE(picture.Sees("level 5") && picture.Sees("chain_2")) << picture.Read();
}

TEST_F(PlayScreen, GoesThroughTheThemes) {
  const auto game = Show("data\\screens\\play.scr");
  Begin(*game);
  const auto& themes = GetGameConfig()->themes;
  const auto is_in = [&](uint32_t i) { return themes[i].name_key == game->theme->name_key; };
  EXPECT_TRUE(is_in(0));
  const RefPtr<SoundGroup> music = game->music;
  for (int second = 0; second < 91; ++second) {
    tests::LayCards(game->board, {"J1 Q2 A3 Q4 K2"});
    Frames(60);
  }
  EXPECT_TRUE(is_in(1));
  EXPECT_NE(game->music.get(), music.get());
  EXPECT_FALSE(music->HasStarted());
  const float depth = game->board->goal_cards->local.position().z;
  game->theme_end_time = TimerGetTime();
  Frames(1);
  EXPECT_TRUE(is_in(2));
  EXPECT_EQ(game->board->goal_cards->local.position().z, depth) << "a goal's cards stay in place";
}

TEST_F(PlayScreen, ATimedGameEndsAfterThreeMinutesAndKeepsTheBestScore) {
  tests::PictureReader picture;
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  game->board->SetScore(12'345);
  EXPECT_TRUE(picture.Sees("3:00"));
  for (int second = 0; second < 179; ++second) {
    tests::LayCards(game->board, {"J1 Q2 A3 Q4 K2"});
    Frames(60);
  }
  EXPECT_EQ(game->state, PlayState::kPlaying);
  const uint32_t score = game->board->score;
  Frames(120);
  EXPECT_NE(game->state, PlayState::kPlaying);
  WaitFor(*game, PlayState::kResults);
  EXPECT_EQ((*GetTotalStatistics())[kStatBestScore], score);
  EXPECT_EQ(GetSaveData()->credits, score);
  EXPECT_EQ(FindTuningValue("is_best_game")->value, 1);
  EXPECT_TRUE(game->CurrentChild()) << "the player may keep the recording";
  game->CloseChildren();
  Begin(*game);
  Frames(60);
  EXPECT_EQ(game->state, PlayState::kPlaying) << "the next game has its own three minutes";
  EXPECT_TRUE(picture.Sees("2:5"));
  game->Quit();
  Frames(120);
  EXPECT_FALSE(picture.Sees("2:5")) << "the clock goes with the game";
}

TEST_F(PlayScreen, ALevelCountsForWhoeverBeganAtTheFirst) {
  const auto game = Show("data\\screens\\play.scr");
  for (const int32_t start : {2, 1}) {
    GetOrCreateTuningValue(title::Text{0x820033B8})->Set(start);
    Begin(*game);
    const int32_t holders = game->reference_count;
    PlayBoard* const board = game->board;
    for (uint32_t i = kStatFirstHandKind; i <= kStatFirstChain; ++i) board->statistics[i] = 1u;
    board->SetLevel(7);
    board->next_level_time += 60;
    Frames(1);
    FinishAwards();
    EXPECT_EQ(IsAchievementRecorded(kAwardFastStart), start == 1);
    EndByHeight(*game);
    const std::string posted = TakePosted(*game, holders);
    EXPECT_TRUE(posted.ends_with(start == 1 ? "A=7;" : "A=1;")) << posted;
    WaitFor(*game, PlayState::kResults);
  }
}

// For so many minutes somebody plays cards. Then the stack reaches the top, or the time is over.
struct Recordings : PlayScreen, testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(EndInTwoWays, Recordings, testing::Values(1, 3));

// They show the game as it was played, whatever the viewer does meanwhile.
TEST_P(Recordings, ShowTheSameGame) {
  const auto level = GetOrCreateTuningValue(title::Text{0x820033B8});
  const auto own_themes = GetOrCreateTuningValue("theme_order");
  level->Set(4);
  own_themes->Set(1);
  SetThemeListEntry(0, 2);
  SetThemeListEntry(1, SaveData::kListEnd);
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  tests::CardPlayer player(game->board);
  for (int frame = 0; game->state == PlayState::kPlaying; ++frame) {
    right_trigger = frame % 700 < 200 ? 255 : 0;
    uint16_t buttons = frame < GetParam() * 60 * 60 ? player.Play().buttons : uint16_t{0};
    if (frame % 500 < 40) buttons = kPadLeft;  // long enough to repeat
    Frames(1, frame % 500 == 40 ? uint16_t{kPadA} : buttons);
    if (frame % 900 != 450) continue;
    Press(kPadStart);
    Press(kPadB);
  }
  right_trigger = 0;
  const StatTable played = game->board->statistics;
  WaitFor(*game, PlayState::kResults);
  FinishAwards();
  SetSaveOption(SaveData::kCursorFollows, false);  // unlike when it was recorded
  const SaveData saved = *GetSaveData();
  level->Set(1);
  own_themes->Set(0);

  const struct {
    const char* name;
    std::vector<uint16_t> buttons;  // every now and then, one after the other
    bool has_old_recording = false;
  } viewers[] = {
      {"watches", {0}},
      {"stops and goes on", {kPadA}},
      {"pauses", {kPadStart, kPadB}},
      {"jumps", {kPadRightShoulder, kPadRightShoulder, kPadRightShoulder, kPadLeftShoulder}},
      {"jumps to the end", {kPadRightShoulder}},
      {"watches an old recording", {0}, true},
  };
  for (const auto& viewer : viewers) {
    SCOPED_TRACE(viewer.name);
    constexpr uint32_t kSinceThen = 272;  // bytes at the end of each position
    if (viewer.has_old_recording)
      for (ReplayKeyframe& keyframe : game->board->replay->keyframes) keyframe.size -= kSinceThen;
    const auto replay = Watch(game->board->replay.get());
    Begin(*replay);
    EXPECT_TRUE(IsOn("replay_on"));
    EXPECT_EQ(replay->theme, game->theme);
    EXPECT_EQ(GetOrCreateTuningValue("signs_swap")->text, "signs_swap_watching");
    for (size_t i = 0; i < 32 && replay->state != PlayState::kClosing; ++i) {
      Frames(97);
      EXPECT_TRUE(replay->scenery->placements[0].object->IsAlive()) << "leaves go on falling";
      Press(viewer.buttons[i % viewer.buttons.size()]);
    }
    for (int frame = 0; frame < 20'000 && replay->state != PlayState::kClosing; ++frame) Frames(1);
    EXPECT_EQ(replay->board->score, played.counters[kStatScore]);
    if (!viewer.has_old_recording) {
      EXPECT_EQ(std::memcmp(&replay->board->statistics, &played, sizeof played), 0);
    }
    EXPECT_FALSE(IsOn("replay_on"));
    WaitFor(*replay, PlayState::kResults);
    if (&viewer != &viewers[0]) continue;
    Press(kPadA);
    WaitFor(*replay, PlayState::kPlaying);
    Press(kPadB);
    EXPECT_EQ(replay->state, PlayState::kClosing);
    WaitFor(*replay, PlayState::kResults);
    EXPECT_TRUE(IsOn("closing_overlay"));
    Press(kPadB);
    EXPECT_STREQ(GetShownScreen()->name(), "data\\screens\\history.scr");
    EXPECT_FALSE(replay->results_context->enabled) << "or the page would be hard to read";
  }
  FinishAwards();
  EXPECT_EQ(std::memcmp(GetSaveData(), &saved, sizeof saved), 0)
      << "nothing is earned or changed by watching";
}

TEST_F(PlayScreen, WhoeverLeavesARecordingHasTheirOwnPadAgain) {
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  for (int i = 0; i < 120; ++i) Frames(1, i % 2 ? kPadA : 0);
  EndByHeight(*game);
  SetSaveOption(SaveData::kCursorFollows, false);  // unlike when it was recorded
  Begin(*Watch(game->board->replay.get()));
  for (const uint16_t button : {kPadStart, kPadY, kPadA}) Press(button);
  Frames(100);
  EXPECT_STREQ(GetShownScreen()->name(), "data\\screens\\main.scr");
  EXPECT_FALSE(TestSaveOption(SaveData::kCursorFollows));
}

TEST_F(PlayScreen, StartBeginsARecordingAndThenPausesIt) {
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  EndByHeight(*game);
  const auto replay = Watch(game->board->replay.get());
  WaitFor(*replay, PlayState::kReady);
  Frames(1);
  Press(kPadStart);
  EXPECT_EQ(replay->state, PlayState::kDealing);
  EXPECT_FALSE(replay->CurrentChild());
  Press(kPadStart);
  EXPECT_TRUE(replay->CurrentChild());
  Press(kPadB);
  WaitFor(*replay, PlayState::kPlaying);
  Pile(*replay, 10);
  replay->board->StartGoal();
  Frames(1);
  EXPECT_TRUE(IsOn("play_signal"));
  replay->board->StopPlayback();
  replay->board->replay.Reset();
  Frames(1);
  EXPECT_EQ(replay->state, PlayState::kClosing) << "there is nothing to play";
  EXPECT_FALSE(IsOn("play_signal"));
  EXPECT_EQ(replay->board->goal_clock->deadline, 0) << "or it would go on below the results";
}

TEST_F(PlayScreen, EnterShowsARecordingAgainWithoutAPause) {
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  EndByHeight(*game);
  const auto replay = Watch(game->board->replay.get());
  Begin(*replay);
  WaitFor(*replay, PlayState::kResults);
  by_keyboard = true;
  Press(kPadStart);
  EXPECT_EQ(replay->state, PlayState::kDealing);
  EXPECT_FALSE(replay->CurrentChild());
}

TEST_F(PlayScreen, ThePlayersThemesArePlayedFromTheirPage) {
  Show("data\\screens\\preview.scr");
  SetThemeListEntry(0, 2);
  Frames(70);
  Press(kPadA);
  const RefPtr<GameScreen> game = static_cast<GameScreen*>(GetShownScreen().get());
  Begin(*game);
  EXPECT_EQ(game->theme->unlock_index, 2u);
}

TEST_F(PlayScreen, RecordingsOfFastMachinesCanBeWatched) {
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  EndByHeight(*game);
  game->board->replay->ticks.resize(180 * 1000);  // three minutes of short frames
  MemoryStream recording;
  game->board->replay->SerializeThrough(&recording);
  SelectStorageDevice(recording.size, false);
  ASSERT_TRUE(
      WriteContentFile("long", WideText<8>("Long").c_str(), recording.data, recording.size));

  Vector<ContentRecord> saved;
  EnumerateSavedContent(&saved);
  ASSERT_EQ(saved.size(), 1u);
  game->board->LoadRecordingFromContent(&saved[0]);
  ASSERT_TRUE(game->board->replay);
  EXPECT_FALSE(game->board->replay->IsIncomplete());
}

TEST_F(PlayScreen, RecordingsAreNamedByTheirDay) {
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  EndByHeight(*game);
  kiv::cvar::SetFlagByName("language", "de");
  game->OnCommand("save_replay");
  Vector<ContentRecord> saved;
  for (; saved.empty(); EnumerateSavedContent(&saved))  // a thread writes it
    console::SleepMilliseconds(1);
  // The clock of tests stands on 21 June, which is still the 20th in some places.
  const std::string title = ToUtf8(saved[0].title);
  EXPECT_TRUE(title.starts_with("6/2")) << title;
  kiv::cvar::SetFlagByName("language", "");
}

TEST_F(PlayScreen, APuzzleHasButtonsOfItsOwn) {
  const auto game = BeginPuzzle();
  const struct {
    uint16_t button;
    const char* page;
  } pages[] = {{kPadStart, "data\\screens\\pause_level.scr"},
               {kPadLeftShoulder, "data\\screens\\level_back.scr"},
               {kPadRightShoulder, "data\\screens\\level_skip.scr"}};
  for (const auto& [button, page] : pages) {
    Press(button);
    ASSERT_TRUE(game->CurrentChild()) << page;
    EXPECT_STREQ(game->CurrentChild()->name(), page);
    Press(kPadB);
    ASSERT_FALSE(game->CurrentChild()) << page;
    Frames(10);
  }
  tests::LayCards(game->board, {"T1 J2 Q3 K4 T2"});
  Frames(60);
  const Be<int32_t>& position = game->board->history.current;
  const int32_t before = position;
  game->board->SetCursor(1, 1);
  game->board->SwapSideways(true, false);
  Frames(60);
  EXPECT_EQ(position, before + 1);
  Press(kPadB);
  EXPECT_EQ(position, before);
  Press(kPadX);
  EXPECT_EQ(position, before + 1);
}

TEST_F(PlayScreen, PuzzlesFollowEachOther) {
  const auto game = BeginPuzzle();
  tests::LayCards(game->board, {"XX Q1 Q2 Q3 XX"});
  for (int frame = 0; frame < 1500 && game->board->puzzle == 1u; ++frame) Frames(1);
  EXPECT_EQ(game->board->puzzle, 2u);
  EXPECT_EQ(game->state, PlayState::kDealing);
  EXPECT_GT(GetPuzzleScore(1), 0u);
}

TEST_F(PlayScreen, PuzzlesCanBeSkippedUpToTheNextGroup) {
  const auto game = BeginPuzzle(3);
  const auto answer_yes = [&](uint16_t question) {
    WaitFor(*game, PlayState::kPlaying);
    Frames(1);
    for (const uint16_t button : {question, uint16_t{kPadA}}) Press(button);
  };
  answer_yes(kPadLeftShoulder);
  EXPECT_EQ(game->board->puzzle, 2u);
  for (const uint32_t next : {3, 4}) {
    answer_yes(kPadRightShoulder);
    EXPECT_EQ(game->board->puzzle, next);
  }
  answer_yes(kPadRightShoulder);
  ASSERT_STREQ(GetShownScreen()->name(), "data\\screens\\levels.scr") << "it isn't open yet";
  EXPECT_EQ(ChosenPuzzle(), 4) << "the one that was played";
}

TEST_F(PlayScreen, WhoeverLeavesAPuzzleFindsItChosen) {
  const auto list = Show<ScreenBase>("data\\screens\\levels.scr");  // may still be there
  BeginPuzzle(3);
  for (const uint16_t button : {kPadStart, kPadY}) Press(button);
  ASSERT_STREQ(GetShownScreen()->name(), "data\\screens\\levels.scr");
  EXPECT_EQ(ChosenPuzzle(), 3);
}

TEST_F(PlayScreen, TheFirstPuzzleFollowsTheLast) {
  const uint32_t last = GetPuzzleAt(GetPuzzleCount() - 1)->stage_number;
  const auto game = BeginPuzzle(last);
  tests::LayCards(game->board, {"XX Q1 Q2 Q3 XX"});
  for (int frame = 0; frame < 1500 && game->board->puzzle == last; ++frame) Frames(1);
  EXPECT_EQ(game->board->puzzle, GetPuzzleAt(0)->stage_number);
  EXPECT_EQ(game->state, PlayState::kDealing);
}

// Some players are faster than the pages that fade out behind them.
TEST_F(PlayScreen, WhoeverLeavesTheResultsCanComeBackAtOnce) {
  const auto game = Show("data\\screens\\play.scr");
  Begin(*game);
  EndByHeight(*game);
  WaitFor(*game, PlayState::kResults);
  Press(kPadB);
  ASSERT_NE(GetShownScreen().get(), game.get());
  EXPECT_EQ(Show("data\\screens\\play.scr"), game);
  Begin(*game);
}

TEST_F(PlayScreen, WhoeverLeavesAGameCanBeginANewOneAtOnce) {
  const auto game = Show("data\\screens\\play.scr");
  Begin(*game);
  game->board->SetScore(500);
  for (const uint16_t button : {kPadStart, kPadY, kPadA}) Press(button);
  ASSERT_STREQ(GetShownScreen()->name(), "data\\screens\\main.scr");
  EXPECT_EQ(Show("data\\screens\\play.scr"), game);
  EXPECT_FALSE(game->CurrentChild());
  Begin(*game);
  EXPECT_EQ(game->board->score, 0u);
  EXPECT_TRUE(game->music->HasStarted() && !game->music->paused);
}

TEST_F(PlayScreen, GoesOnAfterAnotherPage) {
  const auto game = Show("data\\screens\\play.scr");
  Begin(*game);
  Press(kPadStart);
  game->CurrentChild()->return_target = true;  // as under a menu that leads to other pages
  const double time = TimerGetTime();
  Show("data\\screens\\options.scr");
  Frames(100);
  Press(kPadB);
  ASSERT_EQ(GetShownScreen().get(), game.get());
  EXPECT_TRUE(game->CurrentChild());
  EXPECT_NEAR(TimerGetTime(), time, 0.1);
  Press(kPadB);
  const float before = game->board->rise_offset;
  Frames(60);
  EXPECT_GT(game->board->rise_offset, before);

  for (const uint16_t button : {kPadStart, kPadY}) Press(button);
  game->CurrentChild()->return_target = true;
  Press(kPadA);
  Frames(70);
  EXPECT_FALSE(GetShownScreen()->return_screen || TimerIsPaused()) << "left for good";
}

TEST_F(PlayScreen, TheOneBeforeLeavesTheNextOneAlone) {
  Begin(*Show("data\\screens\\play.scr"));
  Show("data\\screens\\main.scr");
  Frames(2);
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  EXPECT_TRUE(game->board->piece_context->enabled && game->board->marker_context->enabled);
  EXPECT_TRUE(game->scenery->shown);
  EXPECT_TRUE(IsOn("hud_all"));
  EXPECT_TRUE(game->music->HasStarted());
}

}  // namespace
}  // namespace tavrin
