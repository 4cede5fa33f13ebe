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
  bool Enter(uint32_t self);

  Atomic<uint32_t> state_;  // 0 when free, else twice the holder's number, plus 1 if others wait
  Be<uint32_t> again_;      // how often the holder has entered it since
  [[maybe_unused]] Be<uint32_t> unused_8_[5];
};
GUEST_SIZE(CriticalSection, 28);

}  // namespace guest
