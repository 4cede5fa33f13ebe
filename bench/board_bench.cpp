// What a frame of the board costs, with all that is around it but the picture.
#include <benchmark/benchmark.h>

#include "bench/allocations.h"
#include "tests/game/board/board_player.h"

namespace tavrin {
namespace {

void FrameOfAFullBoard(benchmark::State& state) {
  tests::BoardInPlay game({.mode = BoardMode::kEndless});
  game.Lay({"T1 J2 Q3 K4 T2", "J3 Q4 K1 T2 J1", "Q1 K2 T3 J4 Q2", "K3 T4 J1 Q2 K1",
            "T1 J2 Q3 K4 T2", "J3 Q4 K1 T2 J1", "Q1 K2 T3 J4 Q2", "K3 T4 J1 Q2 K1",
            "T1 J2 Q3 K4 T2", "J3 Q4 K1 T2 J1"});
  game.Run(1);
  const int64_t before = CountAllocations();
  for (auto _ : state) game.Frame();
  state.counters["host allocations"] = benchmark::Counter(
      static_cast<double>(CountAllocations() - before), benchmark::Counter::kAvgIterations);
}
BENCHMARK(FrameOfAFullBoard)->Unit(benchmark::kMicrosecond);

// With a player who makes hands as they come. New games begin when one is over.
void TenthOfASecondOfAGame(benchmark::State& state) {
  tests::BoardInPlay game;
  for (auto _ : state) {
    if (!game.board->running) game.Start({});
    tests::PlayOn(&game);
  }
}
BENCHMARK(TenthOfASecondOfAGame)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tavrin
