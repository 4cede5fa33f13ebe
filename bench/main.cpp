#include <benchmark/benchmark.h>

#include "guest/thread.h"
#include "tests/title/title.h"

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
  tests::LoadTitle();
  guest::RunOnGuestThread([] { benchmark::RunSpecifiedBenchmarks(); });
}
