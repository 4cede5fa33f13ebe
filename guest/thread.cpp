#include "guest/thread.h"

#include <linux/futex.h>
#include <pthread.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <ctime>
#include <mutex>

#include "guest/log.h"

namespace guest {
namespace {

// From its start, each place holds a stack for signals, a guard that faults, and the thread's
// stack.
constexpr size_t kStackSize = 2 << 20, kSignalStackSize = 64 << 10, kGuardSize = 64 << 10;
constexpr int kMaxThreads = kStacks.size() / kStackSize;

constinit std::atomic<uint32_t> next_number{1};

// One place for a stack, and the thread that uses it.
struct Stack {
  enum State { kFree, kRunning, kEnded };
  std::atomic<State> state{kFree};
  pthread_t thread = {};
  bool awaited = false;  // whoever started the thread joins it
  uint32_t number = 0;
  std::function<void()>* body = nullptr;
};
constinit Stack stacks[kMaxThreads];
constinit std::mutex stacks_mutex;

void* PlaceOf(const Stack* stack) { return ToHost(kStacks.start + (stack - stacks) * kStackSize); }

// Lets the crash reporter run when the thread's own stack is full. Sanitizers bring such a stack.
void SetSignalStack(const Stack* stack) {
  stack_t now;
  const stack_t own{.ss_sp = PlaceOf(stack), .ss_flags = 0, .ss_size = kSignalStackSize};
  if (sigaltstack(nullptr, &now) == 0 && now.ss_flags & SS_DISABLE) sigaltstack(&own, nullptr);
}

void* Run(void* argument) {
  auto* stack = static_cast<Stack*>(argument);
  SetSignalStack(stack);
  this_thread = stack->number;
  prctl(PR_SET_TIMERSLACK, 1);  // threads wait for each other in sleeps of 1 ms
  (*stack->body)();
  delete stack->body;
  stack->state = Stack::kEnded;
  return nullptr;
}

// A stack may only be used again once its thread is gone for good, which only a join tells.
bool IsFree(Stack& stack) {
  if (stack.state == Stack::kEnded && !stack.awaited) {
    pthread_join(stack.thread, nullptr);
    stack.state = Stack::kFree;
  }
  return stack.state == Stack::kFree;
}

// The caller holds the mutex.
Stack* Start(std::function<void()> body, Atomic<uint32_t>* number, bool awaited) {
  Stack* const stack = std::ranges::find_if(stacks, IsFree);
  if (stack == std::end(stacks)) {
    LogError("no stack is left for a thread");
    return nullptr;
  }
  auto* memory = static_cast<char*>(PlaceOf(stack)) + kSignalStackSize;
  mprotect(memory, kGuardSize, PROT_NONE);
  stack->body = new std::function<void()>(std::move(body));
  stack->awaited = awaited;
  stack->number = next_number++;
  if (number) *number = stack->number;
  stack->state = Stack::kRunning;

  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstack(&attributes, memory + kGuardSize,
                        kStackSize - kSignalStackSize - kGuardSize);
  const int error = pthread_create(&stack->thread, &attributes, Run, stack);
  pthread_attr_destroy(&attributes);
  if (!error) return stack;
  LogError("can't start a thread: error %d", error);
  if (number) *number = 0;
  delete stack->body;
  stack->state = Stack::kFree;
  return nullptr;
}

}  // namespace

constinit thread_local uint32_t this_thread = 0;

uint32_t NewThreadNumber() { return this_thread = next_number++; }

uint32_t StartThread(std::function<void()> body, Atomic<uint32_t>* number) {
  std::scoped_lock lock(stacks_mutex);
  Stack* const stack = Start(std::move(body), number, false);
  return stack ? stack->number : 0;
}

void RunOnGuestThread(std::function<void()> body) {
  std::unique_lock lock(stacks_mutex);
  Stack* const stack = Start(std::move(body), nullptr, true);
  lock.unlock();
  if (stack) {
    pthread_join(stack->thread, nullptr);
    stack->state = Stack::kFree;
  }
  JoinEndedThreads();
}

bool JoinEndedThreads() {
  std::scoped_lock lock(stacks_mutex);
  return std::ranges::count_if(stacks, [](Stack& stack) {
           return IsFree(stack) || stack.number == this_thread;
         }) == kMaxThreads;
}

void WaitOnWord(const uint32_t* word, uint32_t value, int milliseconds) {
  const timespec time{milliseconds / 1000, milliseconds % 1000 * 1'000'000L};
  syscall(SYS_futex, word, FUTEX_WAIT_PRIVATE, value, milliseconds < 0 ? nullptr : &time, nullptr,
          0);
}
void WakeOnWord(const uint32_t* word, int threads) {
  syscall(SYS_futex, word, FUTEX_WAKE_PRIVATE, threads, nullptr, nullptr, 0);
}

}  // namespace guest
