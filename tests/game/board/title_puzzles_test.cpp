#include <gtest/gtest.h>

#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/data/key_value_fields.h"
#include "tests/game/board/board_in_play.h"

namespace tavrin {
namespace {

struct Move {
  int row, column;  // of a card that changes places with the one to its right
};

// The puzzles of the sample title, one after the other.
TEST(TitlePuzzles, CanBeSolved) {
  const std::vector<std::vector<Move>> solutions = {
      {{1, 1}},
      {{1, 1}},
      {{1, 0}},
      {{1, 0}},
      {{3, 1}},
      {{1, 1}, {1, 3}},
      {{1, 2}, {2, 3}},
      {{2, 0}, {1, 0}, {1, 1}},
      {{2, 1}, {1, 1}, {1, 3}},
      {{1, 0}, {1, 3}, {1, 1}},
  };
  tests::BoardInPlay game({.mode = BoardMode::kPuzzle});
  KeyValueFile file("data\\game_configuration.cfg");
  ReadAllFields(&file, GetGameConfig());
  const auto& stages = GetGameConfig()->stages;
  ASSERT_EQ(stages.size(), solutions.size());
  for (uint32_t i = 0; i < stages.size(); ++i) {
    game.Start({.mode = BoardMode::kPuzzle});
    LoadStageBoardFile(game.board, stages[i].board_file.c_str());
    game.Settle();
    for (const Move& move : solutions[i]) {
      EXPECT_NE(game.Rows(), "") << stages[i].board_file.c_str();
      game.SetCursor(move.row, move.column);
      game.board->SwapSideways(true, false);
      game.Settle();
    }
    EXPECT_EQ(game.Rows(), "") << stages[i].board_file.c_str();
    EXPECT_FALSE(game.board->running);
  }
}

}  // namespace
}  // namespace tavrin
