#include "guest/thread.h"

#include <algorithm>
#include <atomic>
#include <mutex>

#include "guest/heap.h"
#include "guest/log.h"
#include "guest/system.h"
#include "guest/turns.h"

namespace guest {
namespace {

constexpr size_t kStackSize = 2 << 20;
constexpr int kMaxThreads = kStacks.size() / kStackSize;

constinit std::atomic<uint32_t> next_number{1};

// One place for a stack, and the thread that uses it.
struct Stack {
  enum State { kFree, kRunning, kEnded };
  std::atomic<State> state{kFree};
  SystemThread thread = 0;
  bool awaited = false;  // the thread that started it joins it
  uint32_t number = 0;
  std::function<void()>* body = nullptr;
  bool takes_turns = false;
  Turn turn;
};
Stack stacks[kMaxThreads];
std::mutex stacks_mutex;

void* PlaceOf(const Stack* stack) { return ToHost(kStacks.start + (stack - stacks) * kStackSize); }

void Run(void* argument) {
  auto* stack = static_cast<Stack*>(argument);
  *this_thread = stack->number;
  if (stack->takes_turns) stack->turn.Begin();
  (*stack->body)();
  delete stack->body;
  ReturnFreeBlocks();
  stack->state = Stack::kEnded;
  if (stack->takes_turns) stack->turn.End();
}

// A stack may only be used again once its thread is gone for good, and only a join tells us that.
bool IsFree(Stack& stack) {
  if (stack.state == Stack::kEnded && !stack.awaited) {
    Join(stack.thread);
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
  stack->body = new std::function<void()>(std::move(body));
  stack->awaited = awaited;
  stack->number = next_number++;
  if (number) *number = stack->number;
  stack->takes_turns = TakesTurns();
  stack->state = Stack::kRunning;
  const int error = StartOnStack(PlaceOf(stack), kStackSize, Run, stack, &stack->thread);
  if (!error && stack->takes_turns) stack->turn.Enter();
  if (!error) return stack;
  LogError("can't start a thread: error %d", error);
  if (number) *number = 0;
  delete stack->body;
  stack->state = Stack::kFree;
  return nullptr;
}

}  // namespace

GUEST_PER_THREAD constinit PerThread<uint32_t> this_thread{0};

uint32_t NewThreadNumber() { return *this_thread = next_number++; }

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
    Join(stack->thread);
    stack->state = Stack::kFree;
  }
  JoinEndedThreads();
}

bool JoinEndedThreads() {
  std::scoped_lock lock(stacks_mutex);
  return std::ranges::count_if(stacks, [](Stack& stack) {
           return IsFree(stack) || stack.number == *this_thread;
         }) == kMaxThreads;
}

}  // namespace guest
