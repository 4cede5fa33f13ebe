#include "guest/turns.h"

#include <gtest/gtest.h>

#include <memory>
#include <thread>
#include <vector>

#include "guest/heap.h"
#include "guest/lock.h"
#include "guest/thread.h"

namespace guest {
namespace {

struct Shared : HeapObject {
  CriticalSection lock;
};

struct Entry {
  uint32_t sleep;
  uint64_t time;  // both in milliseconds
  bool operator==(const Entry&) const = default;
};

// Threads that sleep for different times, also while they hold a lock that others want.
std::vector<Entry> RunThreads() {
  std::vector<Entry> log;  // without a lock of its own: only one thread runs at a time
  const auto shared = std::make_unique<Shared>();
  TakeTurns(true);
  const uint64_t start = GetTime();
  const auto run = [&](uint32_t sleep) {
    for (int i = 0; i < 5; ++i) {
      SleepInTurns(sleep);
      shared->lock.lock();
      SleepInTurns(10);
      log.push_back({sleep, (GetTime() - start + 500'000) / 1'000'000});
      shared->lock.unlock();
    }
  };
  StartThread([&] {
    for (const uint32_t sleep : {30, 20, 20, 70}) StartThread([&run, sleep] { run(sleep); });
  });
  while (!JoinEndedThreads()) std::this_thread::yield();
  TakeTurns(false);
  return log;
}

TEST(TurnsTest, ThreadsComeInTheSameOrderAtTheSameTimes) {
  const std::vector<Entry> first = RunThreads();
  EXPECT_EQ(first.size(), 20u);
  for (int i = 0; i < 20; ++i) EXPECT_EQ(RunThreads(), first);
}

TEST(TurnsTest, FramesLastASixtiethOfASecond) {
  TakeTurns(true);
  StartThread([] {
    SleepUntilNextFrame();
    const uint64_t start = GetTime();
    for (int i = 1; i <= 120; ++i) {
      SleepInTurns(i % 12);
      SleepUntilNextFrame();
      EXPECT_NEAR(GetTime() - start, i * 1e9 / 60, 1);
    }
  });
  while (!JoinEndedThreads()) std::this_thread::yield();
  TakeTurns(false);
}

}  // namespace
}  // namespace guest
