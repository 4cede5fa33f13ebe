#include <linux/futex.h>
#include <pthread.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <csignal>
#include <ctime>

#include "guest/scalar.h"
#include "guest/system.h"

namespace guest {
namespace {

// From its start, each place holds a stack for signals, a guard that faults, and the thread's
// stack.
constexpr size_t kSignalStackSize = 64 << 10, kGuardSize = 64 << 10;

struct Task {
  void* place;
  void (*function)(void*);
  void* argument;
};

// Lets the crash reporter run when the thread's own stack is full. Sanitizers have one already.
void SetSignalStack(void* place) {
  stack_t now;
  const stack_t own{.ss_sp = place, .ss_flags = 0, .ss_size = kSignalStackSize};
  if (sigaltstack(nullptr, &now) == 0 && now.ss_flags & SS_DISABLE) sigaltstack(&own, nullptr);
}

void* Run(void* argument) {
  auto* const given = static_cast<Task*>(argument);
  const Task task = *given;
  delete given;
  SetSignalStack(task.place);
  prctl(PR_SET_TIMERSLACK, 1);  // threads wait for each other in sleeps of 1 ms
  task.function(task.argument);
  return nullptr;
}

}  // namespace

int StartOnStack(void* place, size_t size, void (*function)(void*), void* argument,
                 SystemThread* thread) {
  char* const guard = static_cast<char*>(place) + kSignalStackSize;
  mprotect(guard, kGuardSize, PROT_NONE);
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstack(&attributes, guard + kGuardSize, size - kSignalStackSize - kGuardSize);
  auto* const task = new Task{place, function, argument};
  const int error = pthread_create(thread, &attributes, Run, task);
  pthread_attr_destroy(&attributes);
  if (error) delete task;
  return error;
}

void Join(SystemThread thread) { pthread_join(thread, nullptr); }

void SleepOnWord(const uint32_t* word, uint32_t value, int milliseconds) {
  const timespec time{milliseconds / 1000, milliseconds % 1000 * 1'000'000L};
  syscall(SYS_futex, word, FUTEX_WAIT_PRIVATE, value, milliseconds < 0 ? nullptr : &time, nullptr,
          0);
}
void WakeOnWord(const uint32_t* word, int threads) {
  syscall(SYS_futex, word, FUTEX_WAKE_PRIVATE, threads, nullptr, nullptr, 0);
}

}  // namespace guest
