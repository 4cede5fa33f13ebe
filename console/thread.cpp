/*
 * Starts guest threads and lets others wait for their end. BeginThread registers a Thread under a
 * handle and starts Run, which holds back while suspended, calls the entry and reports the end.
 * All waits go through WaitForEnds, which sleeps on one shared counter and tests its condition
 * again after each end.
 */
#include "console/thread.h"

#include <algorithm>
#include <climits>
#include <vector>

#include "guest/thread.h"
#include "guest/turns.h"

namespace console {
namespace {

using guest::Atomic;

struct Thread : HandleObject {
  // `processor` is only a note for GetCurrentHardwareThread; nothing here moves the thread.
  Atomic<uint32_t> suspended, processor, ended;
};

constinit thread_local Thread* current = nullptr;  // null on the main thread
constinit Atomic<uint32_t> end_count;              // changes whenever a thread ends
// Includes suspended threads, so WaitForAllThreads waits for them too.
constinit Atomic<uint32_t> running_count;

constexpr uint32_t kProcessors = 6;

void TellEnd() {
  --running_count;
  // Comes after the state that waiters test. The other way round, one could wake, see the old
  // state and sleep on.
  ++end_count;
  end_count.Wake(INT_MAX);
}

void Run(const std::shared_ptr<Thread>& thread, ThreadEntry entry, void* parameter) {
  while (thread->suspended) thread->suspended.Wait(1);
  current = thread.get();
  entry(parameter);
  current = nullptr;
  thread->ended = 1;
  TellEnd();
}

// Waits until `done` returns true or the time is over. Asks again whenever a thread ends.
template <class Done>
bool WaitForEnds(uint32_t milliseconds, Done done) {
  const uint64_t start = guest::GetTime();
  for (;;) {
    // Read before the test: if a thread ends in between, the counter no longer matches and the
    // wait doesn't sleep through it.
    const uint32_t count_before = end_count;
    if (done()) return true;
    int left = -1;
    if (milliseconds != kForever) {
      const uint64_t passed = (guest::GetTime() - start) / 1'000'000;
      // With 0 milliseconds the condition is tested just once.
      if (passed >= milliseconds) return false;
      left = static_cast<int>(std::min<uint64_t>(milliseconds - passed, INT_MAX));
    }
    end_count.Wait(count_before, left);
  }
}

}  // namespace

Handle BeginThread(uint32_t /*security*/, uint32_t /*stack_size*/, ThreadEntry entry,
                   void* parameter, uint32_t flags, Atomic<uint32_t>* number) {
  const auto thread = std::make_shared<Thread>();
  thread->suspended = flags & kCreateSuspended ? 1 : 0;
  const Handle handle = AddHandle(thread);
  // Counted before the start, as the thread may end before StartThread returns. A failed start
  // takes this back with TellEnd.
  ++running_count;
  if (guest::StartThread([=] { Run(thread, entry, parameter); }, number)) return handle;
  TellEnd();
  CloseSystemHandle(handle);
  return 0;
}

bool ResumeThreadByHandle(Handle handle) {
  const auto thread = FindHandle<Thread>(handle);
  if (!thread) return false;
  // A flag, not a count: one call is enough. It must be cleared before the wake, or Run would go
  // back to sleep.
  thread->suspended = 0;
  thread->suspended.Wake();
  return true;
}

bool SetThreadProcessor(Handle handle, uint32_t processor) {
  const auto thread = FindHandle<Thread>(handle);
  if (thread && processor < kProcessors) thread->processor = processor;
  return thread && processor < kProcessors;
}

uint32_t GetCurrentHardwareThread() { return current ? +current->processor : 0; }

int WaitForThreads(const Handle* handles, uint32_t count, bool all, uint32_t milliseconds) {
  std::vector<std::shared_ptr<Thread>> threads;
  for (uint32_t i = 0; i < count; ++i) {
    threads.push_back(FindHandle<Thread>(handles[i]));
    // An unknown handle fails at once, without the error code that marks a timeout.
    if (!threads.back()) return -1;
  }
  const auto has_ended = [](const auto& thread) { return thread->ended != 0u; };
  auto found = threads.end();
  const bool ended = WaitForEnds(milliseconds, [&] {
    found = std::ranges::find_if(threads, has_ended);
    return all ? std::ranges::all_of(threads, has_ended) : found != threads.end();
  });
  // The index of the first ended thread in the list: 1 if only the second has ended, and 0 when
  // all were awaited.
  if (ended) return static_cast<int>(found - threads.begin());
  SetLastErrorCode(kStillRunning);
  return -1;
}

bool WaitForAllThreads(uint32_t milliseconds) {
  return WaitForEnds(milliseconds, [] { return running_count == 0u; });
}

GUEST_FUNCTION(0x8216EFD0, GetCurrentHardwareThread);

}  // namespace console
