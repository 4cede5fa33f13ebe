#pragma once

#include "console/handle.h"
#include "guest/function.h"

// The game's threads. They never wait for a handle: they look at bytes and counters once a
// millisecond (console/time.h).
namespace console {

inline constexpr uint32_t kCreateSuspended = 4;

// The entry gets the parameter, and the thread ends when it returns. The thread's number is stored
// before it can run, so that the thread itself may clear it at its end. Returns 0 when no thread
// could be made. The stack size is always the same.
using ThreadEntry = guest::FunctionPtr<void(void* parameter)>;
Handle BeginThread(uint32_t security, uint32_t stack_size, ThreadEntry entry, void* parameter,
                   uint32_t flags, guest::Atomic<uint32_t>* number);
bool ResumeThreadByHandle(Handle thread);

// The console had six processors. Here only GetCurrentHardwareThread knows the number.
bool SetThreadProcessor(Handle thread, uint32_t processor);
uint32_t GetCurrentHardwareThread();  // 0 on the main thread

// Waits until one of the threads has ended, or all of them. Returns the index of one that has, or
// -1 when the time is over or a handle isn't a thread's; the last error says which.
inline constexpr uint32_t kForever = 0xFFFF'FFFF;
int WaitForThreads(const Handle* threads, uint32_t count, bool all, uint32_t milliseconds);
// Waits until every thread that BeginThread has made has ended. False when the time is over.
bool WaitForAllThreads(uint32_t milliseconds);

}  // namespace console
