#pragma once

#include <cstdint>

#include "guest/scalar.h"
#include "guest/system.h"

namespace guest {

// Holds a thread up until another lets it pass, once. Works where threads take turns (turns.h).
// std::binary_semaphore of g++ 12 loses calls on Windows.
class Gate {
 public:
  void Open() {
    __atomic_store_n(&open_, 1, __ATOMIC_RELEASE);
    WakeOnWord(&open_);
  }
  void Pass() {
    while (!TryPass()) SleepOnWord(&open_, 0, -1);
  }
  bool TryPass() { return __atomic_exchange_n(&open_, 0, __ATOMIC_ACQUIRE); }
  // May also give up early.
  bool TryPass(int milliseconds) {
    if (TryPass()) return true;
    SleepOnWord(&open_, 0, milliseconds);
    return TryPass();
  }

 private:
  uint32_t open_ = 0;
};

}  // namespace guest
