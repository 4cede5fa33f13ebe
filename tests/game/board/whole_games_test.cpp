#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "game/board/board_replay.h"
#include "game/data/theme_record.h"
#include "guest/heap.h"
#include "tests/game/board/board_in_play.h"
#include "tests/game/board/card_player.h"

namespace tavrin {
namespace {

using tests::BoardInPlay;
using tests::CardPlayer;

// Plays until the end, or for `seconds`. Returns the score after every ten seconds.
std::vector<uint32_t> Play(BoardInPlay* game, int seconds, bool has_help = false) {
  std::vector<uint32_t> scores;
  CardPlayer player(game->board);
  for (int frame = 0; game->board->running && frame < seconds * 60; ++frame) {
    const auto input = player.Play();
    if (has_help)  // crushes and slow motion
      game->Frame(frame % 300 ? input.buttons : uint16_t{kPadA}, input.raise, frame % 700 < 200);
    else
      game->Frame(input.buttons, input.raise);
    if (frame % 600 == 0) scores.push_back(game->board->score);
  }
  scores.push_back(game->board->score);
  return scores;
}

constexpr int kMinute = 60;

// GAMES=200 build/tests --gtest_filter=WholeGames.* plays 200 games.
const int kGames = std::getenv("GAMES") ? std::atoi(std::getenv("GAMES")) : 2;

TEST(WholeGames, EndByTheRules) {
  BoardInPlay game;
  size_t first_heap = 0;
  for (int seed = 1; seed <= kGames; ++seed) {
    game.Start({.seed = seed, .level = 1 + seed % 10});
    const uint32_t score = Play(&game, 60 * kMinute).back();
    ASSERT_FALSE(game.board->running) << "game " << seed << " doesn't end\n" << game.Rows();
    EXPECT_GE(game.board->StackHeight(), game.board->theme->stack_limit);
    EXPECT_GE(score, 100 * game.board->statistics[kStatHands]);
    EXPECT_GT(score, 10'000u) << seed;
    game.Run(1);
    EXPECT_EQ(game.board->score, score) << "nothing is paid after the end";
    const size_t heap = guest::GetHeapUse().now;
    if (seed == 1) first_heap = heap;
    EXPECT_LE(heap, first_heap + (1 << 20)) << "games leave memory behind";
  }
}

// How many minutes a game lasts on average for a player who needs this many frames for each press,
// and as many again to find the next move.
double MeasureGames(int press, int search) {
  constexpr int kCount = 5;
  BoardInPlay game;
  int frames = 0;
  for (int seed = 1; seed <= kCount; ++seed) {
    game.Start({.seed = seed});
    CardPlayer player(game.board);
    for (int wait = 0; game.board->running; ++frames) {
      const uint16_t buttons = wait-- > 0 ? 0 : player.Play().buttons;
      game.Frame(buttons);
      if (buttons) wait = press + (buttons & (kPadB | kPadX) ? search : 0);
    }
  }
  return frames / (60.0 * kMinute * kCount);
}

TEST(WholeGames, LastLongerForWhoPlaysBetter) {
  const double beginner = MeasureGames(20, 60), good = MeasureGames(7, 12);
  EXPECT_GT(beginner, 3);
  EXPECT_LT(beginner, 8);
  EXPECT_GT(good, 1.5 * beginner);
  EXPECT_LT(good, 20);
}

TEST(WholeGames, AreTheSameWithTheSameButtons) {
  BoardInPlay game({.seed = 5, .level = 9});
  const auto scores = Play(&game, 2 * kMinute, true);
  game.Start({.seed = 5, .level = 9});
  EXPECT_EQ(Play(&game, 2 * kMinute, true), scores);
}

TEST(WholeGames, ArePlayedBackFromTheirRecording) {
  for (int seed = 1; seed <= std::max(kGames / 2, 1); ++seed) {
    BoardInPlay game({.seed = seed, .level = 9});
    game.Run(1);
    game.board->StartRecording();
    const uint32_t score = Play(&game, 2 * kMinute, true).back();
    const std::string rows = game.Rows();
    game.board->StopRecording();
    game.Frame();
    ASSERT_EQ(game.board->replay->state, ReplayState::kIdle);
    EXPECT_GT(game.board->replay->keyframes.size(), 10u);

    game.Start({.seed = 1000});
    game.board->RestartPlayback();
    const uint32_t frames = game.board->replay->ticks.size();
    for (uint32_t i = 0; i + 1 < frames; ++i) game.Frame();
    EXPECT_EQ(game.board->score, score);
    EXPECT_EQ(game.Rows(), rows);
    game.board->replay->Stop();
  }
}

}  // namespace
}  // namespace tavrin
