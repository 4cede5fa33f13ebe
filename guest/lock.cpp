#include "guest/lock.h"

#include "guest/thread.h"

namespace guest {

// Succeeds when the lock is free, or when this thread holds it already.
bool CriticalSection::Enter(uint32_t self) {
  if (state_.Replace(0, self * 2)) [[likely]]
    return true;
  if (state_ / 2 != self) return false;
  ++again_;
  return true;
}

bool CriticalSection::try_lock() { return Enter(ThreadNumber()); }

void CriticalSection::lock() {
  const uint32_t self = ThreadNumber();
  if (Enter(self)) [[likely]]
    return;
  // Others may be waiting too, so a thread that has waited sets their mark.
  while (!state_.Replace(0, self * 2 + 1)) {
    const uint32_t held = state_;
    if (held && (held % 2 || state_.Replace(held, held + 1))) state_.Wait(held | 1);
  }
}

void CriticalSection::unlock() {
  if (again_ != 0u)
    --again_;
  else if (state_.Exchange(0) % 2)
    state_.Wake();
}

}  // namespace guest
