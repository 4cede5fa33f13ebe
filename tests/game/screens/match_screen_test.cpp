#include <gtest/gtest.h>

#include "console/notify.h"
#include "console/random.h"
#include "console/session.h"
#include "game/app/class_registration.h"
#include "game/board/match_messages.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/screens/match/match_play_screen.h"
#include "tests/game/board/card_player.h"
#include "tests/game/known_games.h"
#include "tests/game/match/party.h"

// A match on the screen of one of its players.
namespace tavrin {
namespace {

using console::SessionState;

constexpr int kOwn = 1, kOthers[] = {0, 2};

// A base class, so that it outlives the boards, which point to its themes.
struct Configuration {
  Configuration() {
    CreateStartupObjects();
    LoadGameConfig();
    RebuildContentLists();
  }
};

struct PlayedMatch : Configuration {
  void Frames(int count, uint16_t buttons = 0) {
    for (; count > 0; --count) {
      party.Frame();
      GamepadRecord pad;
      pad.buttons = buttons;
      UpdatePadState(0, &pad);
      party.Use(kOwn);
      screen->Update(0);
      ScreenManagerUpdate();
    }
  }
  void WaitFor(PlayState state) {
    for (int i = 0; i < 1500 && screen->state != state; ++i) Frames(1);
    ASSERT_EQ(screen->state, state);
  }
  void TellState(PlayState phase) {
    for (int other : kOthers) party.Use(other)->SetPlayState(phase);
    party.Use(kOwn);
  }

  void Enter() {
    party.SetState(SessionState::kMatch);
    party.Frame();
    screen = new MatchPlayScreen;
    screen->match = party.Use(kOwn);
    screen->mode = PlayMode::kGuest;
    screen->Start();
    ShowScreen(screen);
  }
  // Runs until the cards have been dealt.
  void Begin() {
    Enter();
    WaitFor(PlayState::kReady);
    TellState(PlayState::kReady);
    WaitFor(PlayState::kPlaying);
    TellState(PlayState::kPlaying);
    Frames(3);
  }
  void Out(int player) { party.Post(player, new MatchMessage(kPlayerOutMessage)); }
  // The others have come to their results, too, and all are back in the lobby.
  void End() {
    WaitFor(PlayState::kResults);
    for (int other : kOthers) party.Post(other, new PlayerStatsRecord);
    TellState(PlayState::kResults);
    Frames(4);
    party.Use(0)->RequestEnd();
    party.SetState(SessionState::kLobby);
    Frames(100);
  }

  tests::Party party{3};
  RefPtr<MatchPlayScreen> screen;
};

TEST(MatchScreen, OneMatchFollowsTheOther) {
  PlayedMatch match;
  for (int matches = 1; matches <= 2; ++matches) {
    SCOPED_TRACE(matches);
    match.Begin();
    EXPECT_EQ(match.party.Use(kOwn)->statistics.size(), 0u) << "it would end too soon";
    PlayBoard* const board = match.screen->board;
    EXPECT_EQ(board->score, 50'000u);
    match.party.PostHand(0, 100);
    match.Frames(5);
    EXPECT_EQ(board->score, 49'900u);
    EXPECT_EQ(match.screen->state, PlayState::kPlaying);
    for (const int32_t turn : {0, kOwn}) {
      match.party.Use(kOwn)->current_seat = turn;
      match.Frames(1);
      EXPECT_EQ(match.screen->turn_value->value, turn == kOwn);
    }
    for (int other : kOthers) match.Out(other);
    match.Frames(5);
    EXPECT_EQ(match.screen->state, PlayState::kClosing);
    EXPECT_EQ(board->score, 150'000u);
    EXPECT_EQ(board->statistics[kStatPlace], 1u);
    EXPECT_EQ(board->statistics[kStatRankedWins], 1u);
    match.End();
    EXPECT_NE(GetShownScreen().get(), match.screen.get());
    EXPECT_EQ(match.party.Use(kOwn)->statistics.size(), 3u);
  }
}

TEST(MatchScreen, WhoIsOutWaitsForTheOthers) {
  PlayedMatch match;
  match.Begin();
  const auto goes_on = FindTuningValue("match_goes_on");
  EXPECT_EQ(goes_on->value, 0);
  match.Out(kOwn);
  match.WaitFor(PlayState::kResults);
  match.Frames(1);
  EXPECT_EQ(goes_on->value, 1);
  match.Out(0);
  match.End();
  EXPECT_EQ(goes_on->value, 0);
  EXPECT_EQ((*GetTotalStatistics())[kStatRankedLosses], 1u);
}

TEST(MatchScreen, WhoseBoardFillsUpRightAfterTheOthersHasWon) {
  PlayedMatch match;
  match.Begin();
  for (int other : kOthers) match.Out(other);
  match.screen->SetState(PlayState::kClosing);  // before this machine hears of that
  match.WaitFor(PlayState::kResults);
  const StatTable& statistics = match.screen->board->statistics;
  EXPECT_EQ(statistics[kStatRankedWins], 1u);
  EXPECT_EQ(statistics[kStatRankedLosses], 0u);
}

TEST(MatchScreen, WhoseBoardFillsUpWithThatOfALeaderWhoIsLostHasWon) {
  PlayedMatch match;
  match.Begin();
  match.Out(2);
  match.party.Use(0)->SetPlayState(PlayState::kClosing);
  match.Frames(5);
  match.party.SetSlow(0, true);
  match.Out(kOwn);
  match.screen->SetState(PlayState::kClosing);
  match.WaitFor(PlayState::kResults);
  match.Frames(100);  // until this machine notices
  match.party.Leave(0);
  match.Frames(5);
  const StatTable& statistics = match.screen->board->statistics;
  EXPECT_EQ(statistics[kStatRankedWins], 1u);
  EXPECT_EQ(statistics[kStatRankedLosses], 0u);
}

TEST(MatchScreen, CountsTheResultWhenTheGameEnds) {
  PlayedMatch match;
  match.Begin();
  match.party.Player(kOwn, kOwn)->place = uint16_t{2};
  match.screen->SetState(PlayState::kClosing);
  const StatTable& statistics = match.screen->board->statistics;
  EXPECT_EQ(statistics[kStatRankedLosses], 1u);
  match.Frames(5);
  EXPECT_EQ(statistics[kStatRankedLosses], 1u) << "once";
}

TEST(MatchScreen, ABoardThatFillsUpBringsNobodyBackWhoHasLeft) {
  PlayedMatch match;
  match.Begin();
  match.party.SetState(SessionState::kIdle);
  const RefPtr<ScreenBase> menu = new ScreenBase;
  ShowScreen(menu);
  match.Frames(1);
  match.screen->SetState(PlayState::kClosing);
  EXPECT_EQ(GetShownScreen().get(), menu.get());
}

TEST(MatchScreen, AKnownMatchGoesAsBefore) {
  console::Srand(1);
  PlayedMatch match;
  match.Begin();
  tests::CardPlayer player(match.screen->board);
  for (int frame = 0; frame < 5 * 60 * 60 && match.screen->state == PlayState::kPlaying; ++frame) {
    if (frame % 300 == 0) match.party.PostHand(0, 250, frame % 900 == 0);
    if (frame % 400 == 0) match.party.PostHand(2, 100, frame % 800 == 0);
    if (frame == 90 * 60) match.Out(2);
    match.Frames(1, player.Play().buttons);
  }
  match.Frames(5);
  std::string course = tests::Describe(match.screen->board->statistics);
  for (int each = 0; each < 3; ++each)
    course += "; " + std::to_string(match.party.Amount(each)) + " points, place " +
              std::to_string(match.party.Place(each));
  tests::ExpectKnownGame("match", course);
}

TEST(MatchScreen, OwnHandsCountOnceTheMatchHasSettledThem) {
  PlayedMatch match;
  match.Begin();
  const PlayBoard* const board = match.screen->board;
  tests::LayCards(match.screen->board, {"T1 T2 T3 K4 J1", "J1 Q2 A3 Q4 K2"});
  for (int i = 0; i < 100; ++i) {
    match.Frames(1);
    EXPECT_EQ(board->score, static_cast<uint32_t>(+match.party.Player(kOwn, kOwn)->amount));
  }
  EXPECT_GT(board->score, 50'000u);
}

TEST(MatchScreen, EverySecondStepOfAChainSendsJunkToTheOthers) {
  const struct {
    std::vector<std::string> cards;
    int junk;
  } chains[] = {{{"-- K3 K4 J1 --", "K1 Q1 Q2 Q3 K2"}, 0},
                {{"-- J2 J3 -- --", "T4 K3 K4 J1 --", "K1 Q1 Q2 Q3 K2"}, 1}};
  for (const auto& chain : chains) {
    PlayedMatch match;
    match.Begin();
    match.party.Use(0)->current_seat = kOwn;
    tests::LayCards(match.screen->board, chain.cards);
    int junk = 0;
    for (int i = 0; i < 400; ++i) {
      match.Frames(1);
      junk += match.party.Use(0)->junk_rows;
    }
    EXPECT_EQ(junk, chain.junk);
  }
}

TEST(MatchScreen, GoesOnUnderAMenuThatHasThePad) {
  PlayedMatch match;
  match.Begin();
  match.screen->Pause();
  match.Frames(2);
  ASSERT_TRUE(match.screen->CurrentChild());
  const int32_t column = match.screen->board->cursor_column;
  const float offset = match.screen->board->rise_offset;
  match.Frames(1, kPadRight);
  match.Frames(1);
  EXPECT_EQ(match.screen->board->cursor_column, column);
  EXPECT_NE(match.screen->board->rise_offset, offset);

  match.screen->OpenChild("data\\screens\\leave_game.scr");
  NotifyShownScreen(uint32_t(console::Notification::kSystemUi), 1);
  match.Frames(2);
  EXPECT_STREQ(GetActiveScreen()->name(), "data\\screens\\leave_game.scr") << "one pause is enough";
}

TEST(MatchScreen, WhoHasNothingLeftIsOut) {
  PlayedMatch match;
  match.Begin();
  match.party.PostHand(0, 50'000);
  match.Frames(10);
  EXPECT_EQ(match.screen->state, PlayState::kClosing);
  EXPECT_EQ(match.party.Player(0, kOwn)->place, 3);
  match.WaitFor(PlayState::kResults);
  match.Frames(100);
  EXPECT_EQ(match.screen->state, PlayState::kResults);
}

TEST(MatchScreen, EndsThoughSomebodyNeverTellsTheResults) {
  PlayedMatch match;
  match.Begin();
  match.party.Leave(0);
  match.Out(2);
  match.WaitFor(PlayState::kResults);
  match.Frames(5 * 60);
  EXPECT_EQ(match.party.Use(kOwn)->GetState(), SessionState::kMatch);
  match.Frames(6 * 60);
  EXPECT_EQ(match.party.Use(kOwn)->GetState(), SessionState::kAfterMatch);
}

TEST(MatchScreen, ThereIsAWayOutForWhoIsLeftAlone) {
  for (const PlayState state : {PlayState::kLoading, PlayState::kReady, PlayState::kPlaying,
                                PlayState::kClosing, PlayState::kResults}) {
    for (const int first : kOthers) {
      SCOPED_TRACE(testing::Message()
                   << "state " << static_cast<int>(state) << ", first " << first);
      PlayedMatch match;
      match.Enter();
      if (state != PlayState::kLoading) match.WaitFor(PlayState::kReady);
      if (state != PlayState::kReady) match.TellState(PlayState::kReady);
      if (state == PlayState::kClosing || state == PlayState::kResults) {
        match.WaitFor(PlayState::kPlaying);
        match.Out(kOwn);
      }
      match.WaitFor(state);
      match.party.Leave(first);
      match.Frames(10);
      match.party.Leave(kOthers[0] + kOthers[1] - first);
      match.Frames(500);
      EXPECT_EQ(match.party.Use(kOwn)->GetState(), SessionState::kAfterMatch);
    }
  }
}

TEST(MatchScreen, NobodyWinsOrLosesBeforeTheRoundBegins) {
  for (const bool alone : {true, false}) {
    PlayedMatch match;
    match.Enter();
    const RefPtr<PlayerUpdate> claim = new PlayerUpdate;
    claim->subject = match.party.Player(kOwn, kOwn)->player_id;
    claim->place = uint16_t{2};
    if (!alone) match.party.Post(0, claim);
    for (int other : kOthers)
      if (alone) match.party.Leave(other);
    match.WaitFor(PlayState::kReady);
    match.Frames(5);
    const StatTable& statistics = match.screen->board->statistics;
    EXPECT_EQ(statistics[kStatRankedWins] + statistics[kStatRankedLosses], 0u);
  }
}

}  // namespace
}  // namespace tavrin
