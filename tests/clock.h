#pragma once

#include "console/time.h"

namespace tests {

// The console's clock for one test. It only moves when the test lets time pass. Make it first,
// before InitTimers.
class StoppedClock {
 public:
  StoppedClock() { console::StopTimeBaseCounter(tick_); }
  ~StoppedClock() { console::StopTimeBaseCounter(0); }
  StoppedClock(const StoppedClock&) = delete;
  StoppedClock& operator=(const StoppedClock&) = delete;

  void Pass(double seconds) {
    tick_ += static_cast<uint64_t>(seconds * console::kTickFrequency);
    console::StopTimeBaseCounter(tick_);
  }

 private:
  uint64_t tick_ = console::ReadTimeBaseCounter();
};

}  // namespace tests
