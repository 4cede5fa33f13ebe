#pragma once

#include "game/core/types.h"

namespace tavrin {

// Measures how long a block takes. Lives on the stack; the seconds are stored when it is left, also
// by an exception.
struct ScopedTimer {
  explicit ScopedTimer(Be<double>* seconds = nullptr);
  ScopedTimer(const ScopedTimer&) = delete;
  ScopedTimer& operator=(const ScopedTimer&) = delete;
  ~ScopedTimer();

  Be<int64_t> start;  // in ticks
  Ptr<Be<double>> seconds;
};
GUEST_SIZE(ScopedTimer, 16);

}  // namespace tavrin
