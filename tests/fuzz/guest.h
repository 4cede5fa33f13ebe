#pragma once

#include <functional>
#include <semaphore>

#include "guest/log.h"
#include "guest/thread.h"
#include "tests/title/title.h"

// Local variables stay on the stack, which lies in guest memory.
extern "C" const char* __asan_default_options() {
  return "detect_stack_use_after_return=0";
}

namespace tests {

// Runs a function with the title loaded, on a guest thread that waits for the next input
// afterwards.
inline void RunOnLoadedTitle(const std::function<void()>& body) {
  static std::function<void()> next;
  static std::binary_semaphore start(0), done(0);
  static const bool started = [] {
    guest::SetLogSink([](guest::LogLevel, const char*) {});
    LoadTitle();
    return guest::StartThread([] {
      for (;; done.release()) {
        start.acquire();
        next();
      }
    });
  }();
  if (!started) __builtin_trap();
  next = body;
  start.release();
  done.acquire();
}

}  // namespace tests
