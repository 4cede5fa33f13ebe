#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "console/notify.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/input/motors.h"
#include "game/scene/resource_node.h"
#include "game/screens/play/versus_screen.h"
#include "game/screens/two_player_join_screen.h"
#include "game/sound/sound_group.h"
#include "runtime/input/input_system.h"
#include "tests/game/board/board_in_play.h"
#include "tests/game/screens/picture_reader.h"
#include "tests/game/screens/title_in_play.h"
#include "tests/virtual_pad.h"

namespace tavrin {
namespace {

constexpr uint32_t kStartScore = 10'000;

// The pages for two players of the sample title, and two controllers.
struct TwoPlayers : tests::TitleInPlay {
  TwoPlayers() {
    for (auto& pad : pads) pad = std::make_unique<tests::VirtualPad>();
    TakeEvents();
  }

  void TakeEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) input.OnEvent(event);
  }

  // Both take their seats and start. Returns once the cards have been dealt.
  RefPtr<VersusScreen> StartMatch() {
    ShowScreenByName("data\\screens\\join.scr");
    Frames(70);
    Press(kPadA, 0);
    Press(0, kPadA);
    Press(0, kPadA);
    const RefPtr<VersusScreen> match = static_cast<VersusScreen*>(GetShownScreen().get());
    WaitFor(*match, PlayState::kPlaying);
    EXPECT_EQ(match->users[0], 0) << "the seats are theirs";
    return match;
  }
  void WaitFor(const VersusScreen& match, PlayState state) {
    for (int frame = 0; frame < 1000 && match.state != state; ++frame) Frames(1);
    ASSERT_EQ(match.state, state);
  }

  kiv::input::InputSystem input;
  std::unique_ptr<tests::VirtualPad> pads[2];
};

TEST_F(TwoPlayers, WhoeverPressesTakesASeat) {
  ShowScreenByName("data\\screens\\join.scr");
  Frames(70);
  const auto page = static_cast<TwoPlayerJoinScreen*>(GetShownScreen().get());
  ASSERT_TRUE(page);
  const auto is_on = [](const char* value) { return FindTuningValue(value)->value == 1; };
  EXPECT_TRUE(is_on("seat_a_off") && is_on("seat_b_off"));
  Press(0, kPadA);
  EXPECT_EQ(page->pads[0], 1) << "the first seat is for the one who is quicker";
  EXPECT_TRUE(is_on("seat_a_on") && is_on("seat_b_off"));
  EXPECT_FALSE(is_on("seats_full"));
  Press(0, kPadA);
  EXPECT_EQ(page->pads[1], -1) << "nobody has two";
  Press(kPadA, 0);
  EXPECT_TRUE(is_on("seats_full"));
  Press(0, kPadB);
  EXPECT_EQ(page->pads[0], -1);
  EXPECT_EQ(page->pads[1], 0);
  Press(0, kPadA);
  Press(kPadB, 0);
  EXPECT_EQ(page->pads[0], 1) << "nobody leaves for another";
  EXPECT_EQ(page->pads[1], -1);
  EXPECT_EQ(GetShownScreen().get(), page);
}

TEST_F(TwoPlayers, PointsGoFromOneToTheOther) {
  const auto match = StartMatch();
  PlayBoard* const first = match->boards[0];
  PlayBoard* const second = match->boards[1];
  for (uint32_t i = 0; i < 50; ++i) EXPECT_EQ(first->sequence.codes[i], second->sequence.codes[i]);
  for (int i = 0; i < 2; ++i)
    EXPECT_FLOAT_EQ(match->markers[i]->local.position().x, match->boards[i]->origin.x);
  EXPECT_EQ(first->score, kStartScore);
  EXPECT_EQ(second->score, kStartScore);

  tests::LayCards(first, {"T1 T2 T3 K4 J1", "J1 Q2 A3 Q4 K2"});
  Frames(200);
  const uint32_t points = first->score - kStartScore;
  EXPECT_GT(points, 0u);
  EXPECT_EQ(second->score, kStartScore - points);
  EXPECT_EQ(FindTuningValue("score_b")->value, second->score);

  // Later, the same hand counts more.
  const int32_t level = first->multiplier;
  match->level_time = TimerGetTime() - 31;
  Frames(2);
  EXPECT_GT(first->multiplier, level);
  EXPECT_EQ(first->multiplier, second->multiplier);
  const int32_t raised = first->multiplier;
  second->SetScore(0);
  WaitFor(*match, PlayState::kResults);
  Press(kPadA, 0);
  WaitFor(*match, PlayState::kPlaying);
  EXPECT_EQ(first->multiplier, level);
  match->level_time = TimerGetTime() - 31;
  Frames(2);
  EXPECT_EQ(first->multiplier, raised) << "a rematch goes the same way";
}

TEST_F(TwoPlayers, WhoHasNothingLeftLosesTheRound) {
  tests::PictureReader picture;
  const auto match = StartMatch();
  const auto play_round = [&](int loser) {
    match->boards[loser]->SetScore(0);
    Frames(1);
    EXPECT_EQ(match->state, PlayState::kClosing);
    WaitFor(*match, PlayState::kResults);
    EXPECT_EQ(FindTuningValue("versus_over")->value, 1);
    Frames(60);
    EXPECT_TRUE(picture.Sees(loser == 0 ? "loser | winner" : "winner | loser")) << picture.Read();
  };
  play_round(1);
  Press(kPadA, 0);
  WaitFor(*match, PlayState::kPlaying);
  EXPECT_EQ(match->boards[1]->score, kStartScore);
  EXPECT_EQ(FindTuningValue("versus_over")->value, 0);
  play_round(1);
  Press(0, kPadA);
  WaitFor(*match, PlayState::kPlaying);
  play_round(0);
  EXPECT_TRUE(picture.Sees("stat_rounds_won | 2 | 1"));
  for (const int player : {0, 1}) {
    EXPECT_EQ(match->boards[player]->statistics[kStatRoundsWon], player == 0 ? 2u : 1u);
    EXPECT_EQ(match->boards[player]->statistics[kStatRoundsLost], player == 0 ? 1u : 2u);
  }

  Press(kPadA, 0);
  WaitFor(*match, PlayState::kPlaying);
  match->boards[0]->end_frame = TimerGetFrameCount() + 1;
  match->boards[1]->end_frame = TimerGetFrameCount(Clock::kSecondPlayer) + 1;
  Frames(1);
  EXPECT_EQ(match->state, PlayState::kClosing);
  WaitFor(*match, PlayState::kResults);
  Frames(60);
  EXPECT_TRUE(picture.Sees("loser | loser")) << picture.Read();
  EXPECT_TRUE(picture.Sees("stat_rounds_won | 2 | 1")) << "nobody wins when both lose";
  EXPECT_TRUE(picture.Sees("stat_rounds_lost | 2 | 3")) << picture.Read();
  Frames(60, 0, kPadDown);
  EXPECT_GT(match->first_row, 0) << "either can read on";
}

TEST_F(TwoPlayers, EitherCanPauseAndLeave) {
  const auto match = StartMatch();
  Press(0, kPadStart);
  EXPECT_TRUE(match->CurrentChild());
  EXPECT_TRUE(TimerIsPaused() && TimerIsPaused(Clock::kSecondPlayer));
  match->PopChild();
  Frames(2);
  EXPECT_FALSE(TimerIsPaused() || TimerIsPaused(Clock::kSecondPlayer));

  // Unplugging a controller does the same.
  pads[1].reset();
  TakeEvents();
  NotifyShownScreen(uint32_t(console::Notification::kInputDevices), 0);
  EXPECT_TRUE(match->CurrentChild());
  NotifyShownScreen(uint32_t(console::Notification::kInputDevices), 0);
  EXPECT_EQ(match->children.size(), 1u) << "one pause is enough";
  match->OnCommand("quit_play");
  Frames(90);
  EXPECT_NE(GetShownScreen().get(), match.get());
  EXPECT_FALSE(TimerIsPaused());
}

TEST_F(TwoPlayers, TheMusicEndsWithTheScreen) {
  const auto match = StartMatch();
  const RefPtr<SoundGroup> music = match->music;
  ASSERT_TRUE(music && music->HasStarted());
  ShowScreenByName("data\\screens\\main.scr");
  Frames(150);
  EXPECT_FALSE(music->HasStarted());
}

TEST_F(TwoPlayers, ControllersRestInAPauseAndAfterAGame) {
  const auto shake = [&] {
    for (const uint32_t pad : {0, 1}) SetMotors(pad, 1, 1);
    EXPECT_NE(pads[0]->motors, kiv::input::Motors());
  };
  const auto expect_rest = [&] {
    for (const auto& pad : pads) EXPECT_EQ(pad->motors, kiv::input::Motors());
  };
  const auto leave_shown_game = [&] {
    const RefPtr<ScreenBase> game = GetShownScreen();
    SCOPED_TRACE(game->name());
    shake();
    game->OnCovered();
    expect_rest();
    game->OnUncovered();
    shake();
    ShowScreenByName("data\\screens\\main.scr");
    Frames(90);
    expect_rest();
  };
  StartMatch();
  leave_shown_game();
  for (const char* const page : {"data\\screens\\lesson.scr", "data\\screens\\play.scr"}) {
    ShowScreenByName(page);
    Frames(90);
    leave_shown_game();
  }
}

}  // namespace
}  // namespace tavrin
