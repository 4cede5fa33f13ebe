#include "game/engine/scoped_timer.h"

#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

// Stores the seconds and returns the ticks so far.
int64_t ScopedTimerEnd(const ScopedTimer* timer) {
  const int64_t ticks = static_cast<int64_t>(TimerNowTicks()) - timer->start;
  if (timer->seconds) *timer->seconds = TimerTicksToSeconds(ticks);
  return ticks;
}

}  // namespace

ScopedTimer::ScopedTimer(Be<double>* seconds)
    : start(static_cast<int64_t>(TimerNowTicks())), seconds(seconds) {}
ScopedTimer::~ScopedTimer() { ScopedTimerEnd(this); }

GUEST_FUNCTION(0x8210ED98, ScopedTimerEnd);

}  // namespace tavrin
