#pragma once

#include <functional>

#include "guest/per_thread.h"
#include "guest/scalar.h"

namespace guest {

GUEST_PER_THREAD extern constinit PerThread<uint32_t> this_thread;
uint32_t NewThreadNumber();

// Number of the calling thread, never 0. Threads of the host have one too.
inline uint32_t ThreadNumber() { return *this_thread ? *this_thread : NewThreadNumber(); }

// Starts a thread whose stack lies in guest memory, so that its local variables have guest
// addresses. It ends by returning. Its number, or 0 if none could be started, is stored before the
// body runs.
uint32_t StartThread(std::function<void()> body, Atomic<uint32_t>* number = nullptr);

// Runs a function on such a thread and waits for it.
void RunOnGuestThread(std::function<void()> body);

// Releases what ended threads have left, for checkers that count it. False while others still run.
bool JoinEndedThreads();

}  // namespace guest
