#include <gtest/gtest.h>

#include "game/board/board_cursor.h"
#include "game/board/board_replay.h"
#include "game/board/board_snapshot.h"
#include "game/board/card.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/data/key_value_fields.h"
#include "game/engine/app_state.h"
#include "game/frontend/screen_manager.h"
#include "game/profile/catalogue.h"
#include "game/profile/purchases.h"
#include "game/profile/save_data.h"
#include "game/screens/game_record_browser_screen.h"
#include "game/screens/play/game_screen.h"
#include "game/ui/carousel.h"
#include "tests/game/board/board_in_play.h"
#include "tests/game/screens/title_in_play.h"
#include "tests/title/puzzle_search.h"

namespace tavrin {
namespace {

std::vector<tests::PuzzleSwap> Solve(const PuzzleRecord& puzzle) {
  BoardSnapshot position;
  EXPECT_TRUE(position.Load(puzzle.board_file.c_str()));
  return tests::SolvePuzzle(position);
}

const Vector<PuzzleRecord>& ReadPuzzles() {
  KeyValueFile file("data\\game_configuration.cfg");
  ReadAllFields(&file, GetGameConfig());
  return GetGameConfig()->stages;
}

// Plays all puzzles of the sample title: what the search finds also works on a real board.
TEST(TitlePuzzles, GetHarder) {
  constexpr size_t kFewestSwaps[] = {1, 1, 1, 2, 3, 4, 6, 7, 8, 8};
  tests::BoardInPlay game({.mode = BoardMode::kPuzzle});
  const auto& stages = ReadPuzzles();
  ASSERT_EQ(stages.size(), std::size(kFewestSwaps));
  for (uint32_t i = 0; i < stages.size(); ++i) {
    const char* const name = stages[i].board_file.c_str();
    game.Start({.mode = BoardMode::kPuzzle});
    game.board->LoadPuzzleFile(name);
    EXPECT_EQ(game.board->cursor->row, game.board->cursor_row) << "seen where it is";
    game.Settle();
    const auto swaps = Solve(stages[i]);
    EXPECT_EQ(swaps.size(), kFewestSwaps[i]) << name;
    for (const auto& [row, column] : swaps) {
      EXPECT_NE(game.Rows(), "") << name;
      game.SetCursor(row, column);
      game.board->SwapSideways(true, false);
      game.Settle();
    }
    EXPECT_EQ(game.Rows(), "") << name;
    EXPECT_FALSE(game.board->running);
  }
}

// The pages on which solutions are watched and recorded.
struct TitleSolutions : tests::TitleInPlay {
  // In place of the service that reads the pads.
  void AfterPads() override {
    const auto* const game = static_cast<GameScreen*>(GetActiveGameScreen());
    if (game && game->board && game->board->replay) game->board->replay->Update();
  }
  void WaitFor(const GameScreen& game, PlayState state) {
    for (int frame = 0; frame < 60 * 60 && game.state != state; ++frame) Frames(1);
    ASSERT_EQ(game.state, state);
  }
  static uint32_t CountCards(const PlayBoard* board) {
    uint32_t count = 0;
    for (uint32_t row = 1; row < board->rows.size(); ++row)
      for (const BoardPiece* const piece : board->rows[row].cells)
        count += piece && static_cast<const Card*>(piece)->GetCode() != CardValue::kSpecialCode;
    return count;
  }
};

TEST_F(TitleSolutions, CanBeWatchedOnceTheyAreBought) {
  GetSaveData()->credits = 1'000'000;
  for (uint32_t i = 0; i < GetPuzzleCount(); ++i) BuySolution(GetPuzzleAt(i)->stage_number);
  ShowScreenByName("data\\screens\\history.scr");
  const auto page = static_cast<GameRecordBrowserScreen*>(GetShownScreen().get());
  Frames(70);
  for (uint32_t i = 0; i < GetPuzzleCount(); ++i) {
    const char* const name = GetPuzzleAt(i)->recording_file.c_str();
    page->ShowList(GameRecordBrowserScreen::Source::kSolutions);
    ASSERT_EQ(page->carousel->items.size(), GetPuzzleCount());
    page->carousel->SetCurrent(static_cast<int32_t>(i));
    Press(kPadA);
    ASSERT_NE(GetShownScreen().get(), page);
    const RefPtr<GameScreen> solution = static_cast<GameScreen*>(GetShownScreen().get());
    WaitFor(*solution, PlayState::kReady);
    Press(kPadA);
    WaitFor(*solution, PlayState::kPlaying);
    EXPECT_GT(CountCards(solution->board), 0u);
    WaitFor(*solution, PlayState::kClosing);
    EXPECT_EQ(CountCards(solution->board), 0u) << name;
    Frames(100);
    EXPECT_EQ(GetShownScreen(), solution) << "the last points haven't gone up yet";
    Frames(150);
    EXPECT_EQ(GetShownScreen().get(), page);
  }
  EXPECT_EQ(SumPuzzleScores(), 0u) << "the player has only watched";

  Press(kPadA);
  const RefPtr<GameScreen> solution = static_cast<GameScreen*>(GetShownScreen().get());
  WaitFor(*solution, PlayState::kReady);
  Press(kPadA);
  const Be<int32_t>& moves = solution->board->history.current;
  for (int frame = 0; frame < 600 && moves < 2; ++frame) Frames(1);
  Press(kPadB);
  EXPECT_EQ(GetShownScreen().get(), page);
  EXPECT_EQ(moves, 2) << "the button only ends the solution";
}

// Makes these recordings, as a player would. Run it by hand when the puzzles or the format of
// recordings have changed:
//   build/tests --gtest_also_run_disabled_tests --gtest_filter=*.DISABLED_RecordSolutions
//   cp build/title/data/puzzles/*.rec tests/title/data/puzzles
TEST_F(TitleSolutions, DISABLED_RecordSolutions) {
  GetGameConfig()->record_levels = true;
  const auto go = [&](int way, uint16_t back, uint16_t forth) {
    for (; way != 0; way -= way < 0 ? -1 : 1) {
      Frames(1, way < 0 ? back : forth);
      Frames(15);
    }
  };
  for (uint32_t i = 0; i < GetPuzzleCount(); ++i) {
    const PuzzleRecord& puzzle = *GetPuzzleAt(i);
    const RefPtr<GameScreen> game = new GameScreen;
    game->SetName("puzzle");
    game->SetMode(PlayMode::kPuzzles);
    ShowScreen(game.get(), puzzle.stage_number);
    WaitFor(*game, PlayState::kReady);
    PlayBoard* const board = game->board;
    Press(kPadA);
    WaitFor(*game, PlayState::kPlaying);
    Frames(60);
    for (const auto& [row, column] : Solve(puzzle)) {
      go(row - board->cursor_row, kPadDown, kPadUp);
      go(column - board->cursor_column, kPadLeft, kPadRight);
      Frames(30);
      right_stick = INT16_MAX;
      Frames(1);
      right_stick = 0;
      // Cards above a gap only begin to fall a little later.
      for (int still = 0; still < 15 && game->state == PlayState::kPlaying;
           still = tests::IsSettled(board) ? still + 1 : 0)
        Frames(1);
    }
    WaitFor(*game, PlayState::kClosing);
    EXPECT_EQ(CountCards(board), 0u) << puzzle.board_file.c_str();
    board->SaveRecordingFile(puzzle.recording_file.c_str());
    ShowScreenByName("data\\screens\\main.scr");
    Frames(100);
  }
}

}  // namespace
}  // namespace tavrin
