#include <pthread.h>
#include <windows.h>

#include "guest/scalar.h"
#include "guest/system.h"

namespace {

struct Stack {  // as the thread's own block of the system begins
  void *handlers, *top, *limit;
};
template <class T>
T& InThreadBlock(size_t offset) {
  return *reinterpret_cast<T*>(reinterpret_cast<char*>(NtCurrentTeb()) + offset);
}

}  // namespace

// Calls function(argument) with the stack pointer at `top`. The inner function is the outermost one
// on the new stack, so the system asks it about exceptions that nobody has caught.
extern "C" void CallOnStack(void* argument, void (*function)(void*), void* top);
extern "C" int OnUncaught(EXCEPTION_RECORD* record, void*, CONTEXT* context, void*) {
  // One of C++ goes on to std::terminate, as g++ expects it.
  constexpr DWORD kThrownByCpp = 0x20474343;
  if (record->ExceptionCode == kThrownByCpp) return ExceptionContinueExecution;
  if (!(record->ExceptionFlags & (EXCEPTION_UNWINDING | EXCEPTION_EXIT_UNWIND))) {
    EXCEPTION_POINTERS pointers{record, context};
    SetErrorMode(SEM_NOGPFAULTERRORBOX);
    UnhandledExceptionFilter(&pointers);
    TerminateProcess(GetCurrentProcess(), record->ExceptionCode);
  }
  return ExceptionContinueSearch;
}
asm(R"(
  .globl CallOnStack
  .seh_proc CallOnStack
CallOnStack:
  pushq %rbx
  .seh_pushreg %rbx
  movq %rsp, %rbx
  .seh_setframe %rbx, 0
  .seh_endprologue
  movq %r8, %rsp
  call CallGuarded
  movq %rbx, %rsp
  popq %rbx
  ret
  .seh_endproc

  .seh_proc CallGuarded
  .seh_handler OnUncaught, @except
CallGuarded:
  subq $40, %rsp
  .seh_stackalloc 40
  .seh_endprologue
  call *%rdx
  nop
  addq $40, %rsp
  ret
  .seh_endproc
)");

namespace guest {
namespace {

// From its start, each place holds a page that faults, room for the handler of a full stack, the
// page that tells of it, and the thread's stack.
constexpr size_t kPage = 4096, kReserve = 64 << 10;

struct Task {
  char* place;
  size_t size;
  void (*function)(void*);
  void* argument;
};

// The thread begins on a small stack of the system's and moves.
void* Run(void* argument) {
  auto* const given = static_cast<Task*>(argument);
  const Task task = *given;
  delete given;
  auto& stack = InThreadBlock<Stack>(0);
  auto& lowest = InThreadBlock<void*>(0x1478);
  auto& guaranteed = InThreadBlock<ULONG>(0x1748);
  const Stack old_stack = stack;
  void* const old_lowest = lowest;
  const ULONG old_guaranteed = guaranteed;
  char* const top = task.place + task.size;
  // -1 ends the list of handlers, for systems that still go by it.
  stack = {reinterpret_cast<void*>(-1), top, task.place + kPage + kReserve + kPage};
  lowest = task.place;
  guaranteed = kReserve;
  CallOnStack(task.argument, task.function, top);
  stack = old_stack;
  lowest = old_lowest;
  guaranteed = old_guaranteed;
  return nullptr;
}

}  // namespace

int StartOnStack(void* place, size_t size, void (*function)(void*), void* argument,
                 SystemThread* thread) {
  char* const start = static_cast<char*>(place);
  if (!UsePages(start, size)) return ENOMEM;
  DWORD old;
  VirtualProtect(start, kPage, PAGE_NOACCESS, &old);
  VirtualProtect(start + kPage + kReserve, kPage, PAGE_READWRITE | PAGE_GUARD, &old);
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, 64 << 10);
  auto* const task = new Task{start, size, function, argument};
  const int error = pthread_create(thread, &attributes, Run, task);
  pthread_attr_destroy(&attributes);
  if (error) delete task;
  return error;
}

void Join(SystemThread thread) { pthread_join(thread, nullptr); }

void SleepOnWord(const uint32_t* word, uint32_t value, int milliseconds) {
  WaitOnAddress(const_cast<uint32_t*>(word), &value, sizeof value,
                milliseconds < 0 ? INFINITE : static_cast<DWORD>(milliseconds));
}
void WakeOnWord(const uint32_t* word, int threads) {
  auto* const place = const_cast<uint32_t*>(word);
  threads == 1 ? WakeByAddressSingle(place) : WakeByAddressAll(place);
}

}  // namespace guest
