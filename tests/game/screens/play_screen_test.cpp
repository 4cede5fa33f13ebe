#include "game/board/board_replay.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/engine/app_state.h"
#include "game/engine/memory_stream.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/profile/save_data.h"
#include "game/render/render_context.h"
#include "game/screens/replay_screen.h"
#include "game/screens/timed_play_screen.h"
#include "game/sound/sound_group.h"
#include "game/ui/item_list.h"
#include "tests/game/board/board_in_play.h"
#include "tests/game/screens/title_in_play.h"

namespace tavrin {
namespace {

bool IsOn(const char* value) { return GetOrCreateTuningValue(value)->value == 1; }

struct PlayScreen : tests::TitleInPlay {
  PlayScreen() { SetSaveOption(SaveData::kLessonsDone, true); }

  // In place of the service that reads the pads.
  void AfterPads() override {
    const auto* const game = static_cast<GameScreen*>(GetActiveGameScreen());
    if (game && game->board && game->board->replay) game->board->replay->Update();
  }
  template <class Screen = GameScreen>
  RefPtr<Screen> Show(const char* name) {
    ShowScreenByName(name, 0);
    return static_cast<Screen*>(GetShownScreen().get());
  }
  void WaitFor(const GameScreen& game, PlayState state) {
    for (int frame = 0; frame < 1500 && game.state != state; ++frame) Frames(1);
    ASSERT_EQ(game.state, state);
  }
  // The player starts the game. Answers once the cards lie.
  void Begin(const GameScreen& game) {
    Frames(1);
    if (game.state != PlayState::kResults) WaitFor(game, PlayState::kReady);
    Frames(1);
    Press(kPadA);
    EXPECT_EQ(game.state, PlayState::kDealing);
    WaitFor(game, PlayState::kPlaying);
    Frames(1);
  }
  void EndByHeight(const GameScreen& game) {
    std::vector<std::string> stack;
    for (int i = 0; i < 11; ++i) stack.push_back(i % 2 ? "T1 Q2 A3 J4 K1" : "K2 J3 T4 Q1 A2");
    tests::LayCards(game.board, stack);
    WaitFor(game, PlayState::kClosing);
  }
};

TEST_F(PlayScreen, OneGameFollowsTheOther) {
  const auto game = Show("data\\screens\\play.scr");
  WaitFor(*game, PlayState::kReady);
  Frames(1);
  EXPECT_TRUE(IsOn("play_overlay"));
  for (uint32_t games = 1; games <= 2; ++games) {
    Begin(*game);
    EXPECT_TRUE(IsOn("hud_all"));
    EXPECT_FALSE(IsOn("play_overlay") || IsOn("closing_overlay"));
    EXPECT_EQ(game->board->score, 0u);
    EXPECT_TRUE(game->music && SoundGroupHasStarted(game->music.get()));

    tests::LayCards(game->board, {"T1 T2 T3 K4 J1", "J1 Q2 A3 Q4 K2"});
    Frames(100);
    const uint32_t score = game->board->score;
    EXPECT_GT(score, 0u);
    EndByHeight(*game);
    WaitFor(*game, PlayState::kResults);
    EXPECT_TRUE(IsOn("closing_overlay"));
    EXPECT_FALSE(IsOn("hud_all"));
    EXPECT_GE((*GetTotalStatistics())[kStatScore], games * score);
  }
  Press(kPadB);
  Frames(90);
  EXPECT_NE(GetShownScreen().get(), game.get());
  EXPECT_FALSE(IsOn("closing_overlay"));
}

TEST_F(PlayScreen, StandsStillWhileItIsPaused) {
  const auto game = Show("data\\screens\\play.scr");
  Begin(*game);
  const auto height = [&] { return BoardStackHeight(game->board); };
  const float before = height();
  Press(kPadStart);
  ASSERT_TRUE(game->CurrentChild());
  const double time = TimerGetTime(0);
  Frames(600);
  EXPECT_NEAR(height(), before, 0.01f);
  EXPECT_EQ(TimerGetTime(0), time);
  Press(kPadB);
  EXPECT_FALSE(game->CurrentChild());
  Frames(60);
  EXPECT_GT(TimerGetTime(0), time);

  // Who leaves from there finds menus that move.
  Press(kPadStart);
  game->OnCommand("quit_play");
  Frames(90);
  EXPECT_NE(GetShownScreen().get(), game.get());
  EXPECT_FALSE(TimerIsPaused(0));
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
  EXPECT_FALSE(SoundGroupHasStarted(music.get()));
}

TEST_F(PlayScreen, ATimedGameEndsAfterThreeMinutesAndKeepsTheBestScore) {
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  game->board->SetScore(12'345);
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
  EXPECT_TRUE(game->CurrentChild()) << "the player may keep the recording";
}

// What was recorded is played with the same cards, steps and buttons.
TEST_F(PlayScreen, ARecordingShowsTheSameGame) {
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  for (int i = 0; i < 40; ++i) {
    Press(i % 3 ? kPadUp : kPadLeft);
    Press(i % 2 ? kPadX : kPadB);
  }
  const uint32_t score = game->board->score;
  const int32_t row = game->board->cursor_row;
  SetPlayState(game.get(), PlayState::kClosing);
  MemoryStream stream;
  SerializeThroughStream(game->board->replay.get(), &stream);
  auto* const recording = static_cast<uint8_t*>(TrackedNew(stream.size));
  std::memcpy(recording, stream.data, stream.size);
  const StatTable statistics = *GetTotalStatistics();

  const RefPtr<ReplayScreen> replay = new ReplayScreen;
  replay->SetName("replay");
  ReplayScreenSetBuffer(replay.get(), recording, stream.size);
  ShowScreen(replay.get(), 0);
  Begin(*replay);
  EXPECT_TRUE(IsOn("replay_on"));
  int32_t last_row = 0;
  while (replay->state == PlayState::kPlaying) {
    last_row = replay->board->cursor_row;
    Frames(1);
  }
  EXPECT_EQ(replay->board->score, score);
  EXPECT_EQ(last_row, row);
  EXPECT_EQ(std::memcmp(GetTotalStatistics(), &statistics, sizeof statistics), 0);
  EXPECT_FALSE(IsOn("replay_on"));
}

TEST_F(PlayScreen, PuzzlesFollowEachOther) {
  const RefPtr<GameScreen> game = new GameScreen;
  game->SetName("puzzle");
  SetPlayMode(game.get(), PlayMode::kPuzzles);
  ShowScreen(game.get(), 1);
  Begin(*game);
  EXPECT_EQ(game->board->puzzle, 1u);
  tests::LayCards(game->board, {"XX Q1 Q2 Q3 XX"});
  for (int frame = 0; frame < 1500 && game->board->puzzle == 1u; ++frame) Frames(1);
  EXPECT_EQ(game->board->puzzle, 2u);
  EXPECT_EQ(game->state, PlayState::kDealing);
  EXPECT_GT(GetPuzzleScore(1), 0u);
}

// Some are faster than the pages that fade out behind them.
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

TEST_F(PlayScreen, TheOneBeforeLeavesTheNextOneAlone) {
  Begin(*Show("data\\screens\\play.scr"));
  Show("data\\screens\\main.scr");
  Frames(2);
  const auto game = Show<TimedPlayScreen>("data\\screens\\timed.scr");
  Begin(*game);
  EXPECT_TRUE(game->board->piece_context->enabled && game->board->marker_context->enabled);
  EXPECT_TRUE(game->scenery->shown);
  EXPECT_TRUE(IsOn("hud_all"));
  EXPECT_TRUE(SoundGroupHasStarted(game->music.get()));
}

}  // namespace
}  // namespace tavrin
