#include "console/thread.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <mutex>

#include "console/random.h"
#include "console/time.h"
#include "guest/lock.h"

namespace console {
namespace {

using guest::Atomic;
using guest::Be;
using guest::Fn;

// The data that the threads of a test share, in guest memory like all of the game's.
struct Work {
  guest::CriticalSection section;
  Be<int32_t> sum, most_inside, inside;
  Atomic<uint32_t> stop;
  Atomic<uint32_t> processor;
  Atomic<uint32_t> number;
  Be<int32_t> drawn[3];
};

Handle Begin(ThreadEntry entry, Work* work, uint32_t flags = 0) {
  return BeginThread(0, 0, entry, work, flags, &work->number);
}

void Count(Work* work) {
  for (int i = 0; i < 2000; ++i) {
    std::scoped_lock outer(work->section);
    work->most_inside = std::max<int32_t>(work->most_inside, ++work->inside);
    std::scoped_lock again(work->section);
    ++work->sum;
    --work->inside;
  }
}

TEST(ConsoleThreads, TakeTurnsInALock) {
  Work work;
  // Whatever the memory held before, a new lock is free.
  std::memset(static_cast<void*>(&work.section), 0xAB, sizeof work.section);
  new (&work.section) guest::CriticalSection;
  Handle threads[6];
  for (Handle& thread : threads) thread = Begin(Fn<Count>, &work);
  EXPECT_EQ(WaitForThreads(threads, 6, true, 20'000), 0);
  EXPECT_EQ(work.sum, 12'000);
  EXPECT_EQ(work.most_inside, 1);
  for (const Handle thread : threads) EXPECT_TRUE(CloseSystemHandle(thread));
  EXPECT_FALSE(CloseSystemHandle(threads[0]));
}

void RunUntilStopped(Work* work) {
  work->processor = GetCurrentHardwareThread();
  for (auto& number : work->drawn) number = Rand();
  while (!work->stop) SleepMilliseconds(1);
  work->number = 0;
}

TEST(ConsoleThreads, BeginSuspendedAndAreWaitedFor) {
  Work work;
  const Handle thread = Begin(Fn<RunUntilStopped>, &work, kCreateSuspended);
  ASSERT_TRUE(thread);
  EXPECT_NE(work.number, 0u) << "others poll it from the start";
  EXPECT_TRUE(SetThreadProcessor(thread, 5));
  work.stop = 1;
  EXPECT_EQ(WaitForThreads(&thread, 1, true, 20), -1) << "it must not run yet";
  EXPECT_EQ(GetLastErrorCode(), kStillRunning);
  work.stop = 0;
  EXPECT_TRUE(ResumeThreadByHandle(thread));

  Work second;
  const Handle both[] = {thread, Begin(Fn<RunUntilStopped>, &second)};
  EXPECT_EQ(WaitForThreads(both, 2, false, 20), -1);
  second.stop = 1;
  EXPECT_EQ(WaitForThreads(both, 2, false, kForever), 1);
  EXPECT_EQ(WaitForThreads(both, 2, true, 20), -1);
  work.stop = 1;
  EXPECT_EQ(WaitForThreads(both, 2, true, kForever), 0);
  EXPECT_EQ(work.number, 0u);
  EXPECT_EQ(work.processor, 5u);
  EXPECT_EQ(GetCurrentHardwareThread(), 0u);
  for (const Handle handle : both) CloseSystemHandle(handle);
  EXPECT_EQ(WaitForThreads(both, 1, true, 0), -1);
  EXPECT_EQ(GetLastErrorCode(), kWrongHandle);
}

TEST(ConsoleThreads, DrawRandomNumbersOfTheirOwn) {
  Work work;
  work.stop = 1;
  Srand(1);
  EXPECT_EQ(Rand(), 41);
  const Handle thread = Begin(Fn<RunUntilStopped>, &work);
  EXPECT_EQ(WaitForThreads(&thread, 1, true, kForever), 0);
  CloseSystemHandle(thread);
  EXPECT_EQ(work.drawn[0], 41);
  EXPECT_EQ(work.drawn[1], 18467);
  EXPECT_EQ(work.drawn[2], 6334);
  EXPECT_EQ(Rand(), 18467);
}

}  // namespace
}  // namespace console
