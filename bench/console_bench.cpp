// Functions of the console that the game calls all the time, against the host's.
#include <benchmark/benchmark.h>

#include <cstdio>
#include <mutex>
#include <thread>

#include "console/format.h"
#include "console/time.h"
#include "guest/lock.h"
#include "guest/thread.h"

namespace console {
namespace {

constinit guest::CriticalSection section;
std::recursive_mutex mutex;

// Some work under the lock, some outside, from one or several threads.
template <auto& lock>
void Lock(benchmark::State& state) {
  static int shared = 0;
  for (auto _ : state) {
    std::scoped_lock guard(lock);
    benchmark::DoNotOptimize(++shared);
  }
}
BENCHMARK(Lock<section>)->Name("Lock")->Threads(1)->Threads(4)->UseRealTime();
BENCHMARK(Lock<mutex>)->Name("LockHost")->Threads(1)->Threads(4)->UseRealTime();

void Sleep(benchmark::State& state) {
  for (auto _ : state) SleepMilliseconds(1);
}
BENCHMARK(Sleep)->UseRealTime();

void StartThread(benchmark::State& state) {
  for (auto _ : state) guest::RunOnGuestThread([] {});
}
void StartThreadHost(benchmark::State& state) {
  for (auto _ : state) std::thread([] {}).join();
}
BENCHMARK(StartThread)->UseRealTime();
BENCHMARK(StartThreadHost)->UseRealTime();

void FormatText(benchmark::State& state) {
  char text[64];
  for (auto _ : state)
    benchmark::DoNotOptimize(Format(text, "data\\%s_%03d.%s", "stage", 17, "rpl"));
}
void FormatTextHost(benchmark::State& state) {
  char text[64];
  for (auto _ : state)
    benchmark::DoNotOptimize(snprintf(text, sizeof text, "data\\%s_%03d.%s", "stage", 17, "rpl"));
}
void FormatFloat(benchmark::State& state) {
  char text[64];
  for (auto _ : state) benchmark::DoNotOptimize(Format(text, "%f", 1234.5678));
}
void FormatFloatHost(benchmark::State& state) {
  char text[64];
  for (auto _ : state) benchmark::DoNotOptimize(snprintf(text, sizeof text, "%f", 1234.5678));
}
BENCHMARK(FormatText);
BENCHMARK(FormatTextHost);
BENCHMARK(FormatFloat);
BENCHMARK(FormatFloatHost);

}  // namespace
}  // namespace console
