#include <gtest/gtest.h>

#include "game/data/theme_record.h"
#include "guest/heap.h"
#include "tests/game/board/board_player.h"

namespace tavrin {
namespace {

struct Result {
  uint32_t score;
  int32_t end_frame;
  std::string rows;
  bool operator==(const Result&) const = default;
};

Result PlayGame(int32_t seed) {
  tests::BoardInPlay game({.seed = seed, .level = 8});
  const PlayBoard& board = *game.board;
  for (int i = 0; i < 36'000 && board.running; ++i) tests::PlayOn(&game);
  EXPECT_FALSE(board.running) << "an hour is enough for a game";
  EXPECT_GE(board.stack_height, board.theme->stack_limit);
  EXPECT_GT(board.score, 0u);
  return {board.score, board.end_frame, game.Rows()};
}

// To play 200 games: build/tests --gtest_filter='WholeGames.*' --gtest_repeat=100
TEST(WholeGames, EndByTheRulesAndAreTheSameForTheSameButtons) {
  static int32_t seed = 0;
  const Result first = PlayGame(++seed);
  const size_t memory = guest::GetHeapUse().now;
  EXPECT_EQ(PlayGame(seed), first);
  EXPECT_NE(PlayGame(++seed), first);
  EXPECT_LT(guest::GetHeapUse().now, memory + memory / 8);
}

}  // namespace
}  // namespace tavrin
