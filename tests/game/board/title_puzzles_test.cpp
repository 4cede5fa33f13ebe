#include <gtest/gtest.h>

#include "game/board/board_replay.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/data/key_value_fields.h"
#include "tests/game/board/board_in_play.h"

namespace tavrin {
namespace {

struct Move {
  int row, column;  // of a card that changes places with the one to its right
};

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

const Vector<PuzzleRecord>& ReadPuzzles() {
  KeyValueFile file("data\\game_configuration.cfg");
  ReadAllFields(&file, GetGameConfig());
  return GetGameConfig()->stages;
}

// The puzzles of the sample title, one after the other.
TEST(TitlePuzzles, CanBeSolved) {
  tests::BoardInPlay game({.mode = BoardMode::kPuzzle});
  const auto& stages = ReadPuzzles();
  ASSERT_EQ(stages.size(), solutions.size());
  for (uint32_t i = 0; i < stages.size(); ++i) {
    game.Start({.mode = BoardMode::kPuzzle});
    LoadPuzzleFile(game.board, stages[i].board_file.c_str());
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

TEST(TitlePuzzles, HaveTheirSolutionsInTheShop) {
  tests::BoardInPlay game({.mode = BoardMode::kPuzzle});
  for (const PuzzleRecord& puzzle : ReadPuzzles()) {
    game.Start({.mode = BoardMode::kPuzzle});
    BoardLoadReplayFromGameFile(game.board, puzzle.recording_file.c_str());
    ASSERT_TRUE(game.board->replay) << puzzle.recording_file.c_str();
    BoardRestartReplay(game.board);
    EXPECT_NE(game.Rows(), "");
    const uint32_t frames = game.board->replay->ticks.size();
    EXPECT_GT(frames, 60u);
    for (uint32_t i = 0; i + 1 < frames; ++i) game.Frame();
    EXPECT_EQ(game.Rows(), "") << puzzle.recording_file.c_str();
    game.board->replay->Stop();
  }
}

// Makes these recordings, as a player would. To be run by hand when puzzles have changed, or the
// way in which recordings are stored; the new ones then go from data/puzzles, in the folder of the
// title, to tests/title/data/puzzles.
TEST(TitlePuzzles, DISABLED_RecordSolutions) {
  tests::BoardInPlay game({.mode = BoardMode::kPuzzle});
  const auto& stages = ReadPuzzles();
  const auto go = [&](int way, uint16_t back, uint16_t forth) {
    for (; way != 0; way -= way < 0 ? -1 : 1) {
      game.Frame(way < 0 ? back : forth);
      game.Run(0.25);
    }
  };
  for (uint32_t i = 0; i < stages.size(); ++i) {
    game.Start({.mode = BoardMode::kPuzzle});
    LoadPuzzleFile(game.board, stages[i].board_file.c_str());
    game.Settle();
    BoardStartReplayRecording(game.board);
    game.Run(1);
    for (const Move& move : solutions[i]) {
      go(move.row - game.board->cursor_row, kPadDown, kPadUp);
      go(move.column - game.board->cursor_column, kPadLeft, kPadRight);
      game.Run(0.5);
      game.FrameWithStick(1);
      game.Settle();
    }
    game.Run(1);
    BoardStopReplayRecording(game.board);
    EXPECT_EQ(game.Rows(), "") << stages[i].board_file.c_str();
    PlayBoardSaveRecordingFile(game.board, stages[i].recording_file.c_str());
  }
}

}  // namespace
}  // namespace tavrin
