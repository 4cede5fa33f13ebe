#pragma once

#include "guest/scalar.h"

namespace guest {

// The console's critical section. The thread that holds it may enter it again. It keeps its state
// in its own bytes, and zeroed memory is a free one, so globals need no initialisation.
class CriticalSection {
 public:
  void lock();
  bool try_lock();
  void unlock();

 private:
  Atomic<uint32_t> state_;  // 0 free, 1 held, 2 held and others wait
  Atomic<uint32_t> owner_;  // guest thread number
  Be<uint32_t> depth_;
  [[maybe_unused]] Be<uint32_t> unused_12_[4];
};
GUEST_SIZE(CriticalSection, 28);

}  // namespace guest
