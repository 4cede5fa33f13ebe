// A board of the card game: the search for hands, and whole frames.
#include <benchmark/benchmark.h>

#include "bench/allocations.h"
#include "game/board/board_piece.h"
#include "game/scene/game_object.h"
#include "tests/game/board/board_in_play.h"

namespace tavrin {
namespace {

using tests::BoardInPlay;

const std::vector<std::string> kFullField = {
    "Q1 A1 T4 J3 A4", "T1 J2 A3 K4 T2", "Q2 A1 T4 J3 A4", "T1 J2 A3 K4 T2", "Q2 A1 T4 J3 A4",
    "T1 J2 A3 K4 T2", "Q2 A1 T4 J3 A4", "T1 J2 A3 K4 T2", "Q2 A1 T4 J3 A4", "T1 J2 A3 K4 T2"};

void FindHandsInAllLines(benchmark::State& state) {
  BoardInPlay game;
  game.Lay(kFullField);
  game.Settle();
  PlayBoard* const board = game.board;
  for (auto _ : state) {
    for (uint32_t row = 1; row <= BoardBase::kTopRow; ++row)
      board->ScanLine(&board->Cell(row, 0), BoardRow::kColumns, 1);
    for (uint32_t column = 0; column < BoardRow::kColumns; ++column)
      board->ScanLine(&board->Cell(1, column), board->rows.size() - 1, BoardRow::kColumns);
  }
}
BENCHMARK(FindHandsInAllLines);

// With all cards in the field at rest, or on their way down.
void BoardFrame(benchmark::State& state, bool moving) {
  BoardInPlay game({.mode = BoardMode::kLesson});  // nothing rises by itself
  game.Lay(kFullField);
  game.Settle();
  const auto allocations = CountAllocations();
  for (auto _ : state) {
    if (moving)
      for (const BoardRow& row : game.board->rows)
        for (BoardPiece* const piece : row.cells)
          if (piece) piece->SetVelocity({0, -1e-6f, 0});
    game.Frame();
  }
  state.counters["allocations"] = benchmark::Counter(
      static_cast<double>(CountAllocations() - allocations), benchmark::Counter::kAvgIterations);
}
BENCHMARK_CAPTURE(BoardFrame, at_rest, false);
BENCHMARK_CAPTURE(BoardFrame, moving, true);

}  // namespace
}  // namespace tavrin
