#include "tests/game/known_games.h"

#include "console/achievements.h"
#include "game/board/play_board.h"
#include "game/frontend/screen_manager.h"
#include "game/profile/achievements.h"
#include "game/profile/save_data.h"
#include "game/screens/play/game_screen.h"
#include "game/screens/play/versus_screen.h"
#include "tests/game/board/card_player.h"
#include "tests/game/screens/title_in_play.h"

namespace tavrin {
namespace {

// Games of each kind still go as recorded here, and save the same results.
struct KnownGames : tests::TitleInPlay {
  KnownGames() {
    LoadProfileAtStartup();
    SetSaveOption(SaveData::kLessonsDone, true);
  }

  template <class Screen>
  void WaitFor(const Screen& game, PlayState state) {
    for (int frame = 0; frame < 1500 && game.state != state; ++frame) Frames(1);
    ASSERT_EQ(game.state, state);
  }
  RefPtr<GameScreen> Begin(const char* name) {
    ShowScreenByName(name);
    const RefPtr<GameScreen> game = static_cast<GameScreen*>(GetShownScreen().get());
    WaitFor(*game, PlayState::kReady);
    Frames(1);
    Press(kPadA);
    WaitFor(*game, PlayState::kPlaying);
    return game;
  }
  // Plays for five minutes, with some crushes and slow motion. Then the game goes on without input
  // until it ends, if it does.
  void PlayCards(const GameScreen& game) {
    constexpr int kMinute = 60 * 60;
    tests::CardPlayer player(game.board);
    for (int frame = 0; frame < 7 * kMinute && game.state == PlayState::kPlaying; ++frame) {
      auto input = frame < 5 * kMinute ? player.Play() : tests::CardPlayer::Input();
      if (frame % 500 == 0) input.buttons = kPadA;
      left_trigger = input.raise != 0 ? 255 : 0;
      right_trigger = frame % 700 < 200 ? 255 : 0;
      Frames(1, input.buttons);
    }
    left_trigger = right_trigger = 0;
  }
  // What the title finds when it starts the next time.
  static std::string DescribeSaved() {
    FinishAwards();
    FinishSaving();
    *GetSaveData() = SaveData();
    LoadProfileAtStartup();
    std::string awards;
    for (const uint32_t award : console::GetAchievements()) awards += " " + std::to_string(award);
    return " saved: credits " + std::to_string(GetSaveData()->credits) + ", best game " +
           std::to_string((*GetBestGameStatistics())[kStatScore]) + ", awards" + awards + ", " +
           tests::Describe(*GetTotalStatistics());
  }
};

TEST_F(KnownGames, ForOnePlayer) {
  const struct {
    const char *name, *screen;
  } games[] = {{"solo", "data\\screens\\play.scr"},
               {"against the clock", "data\\screens\\timed.scr"},
               {"endless", "data\\screens\\endless.scr"}};
  for (const auto& each : games) {
    const auto game = Begin(each.screen);
    const int32_t holders = game->reference_count;
    PlayCards(*game);
    tests::ExpectKnownGame(each.name, tests::Describe(game->board->statistics) + "; posted:" +
                                          TakePosted(*game, holders) + DescribeSaved());
  }
}

TEST_F(KnownGames, ForTwoPlayers) {
  const RefPtr<VersusScreen> match = new VersusScreen;
  match->SetName("match");
  match->SetUsers(0, 1);
  ShowScreen(match, 1);
  WaitFor(*match, PlayState::kPlaying);
  tests::CardPlayer first(match->boards[0]), second(match->boards[1]);
  // The first one slows the time now and then, the second one needs longer to think.
  for (int frame = 0; frame < 10 * 60 * 60 && match->state == PlayState::kPlaying; ++frame) {
    right_trigger = frame % 900 < 200 ? 255 : 0;
    Frames(1, first.Play().buttons, frame % 2 ? second.Play().buttons : uint16_t{0});
  }
  for (const int i : {0, 1})
    tests::ExpectKnownGame(i ? "second player" : "first player",
                           tests::Describe(match->boards[i]->statistics));
}

}  // namespace
}  // namespace tavrin
