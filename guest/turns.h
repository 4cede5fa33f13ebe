#pragma once

#include <cstdint>

#include "guest/gate.h"

// Time, and threads that take turns. In a run that has to be the same each time, on any machine and
// however busy it is, one guest thread runs at a time, and time passes only while all of them
// sleep: frames last a sixtieth of a second each, and nobody waits for them. A thread of the host
// that makes one of them wait holds up time, too.
namespace guest {

// Applies to guest threads that are started from now on.
void TakeTurns(bool on);
bool TakesTurns();

// Nanoseconds since some moment, also those in which the machine sleeps.
uint64_t GetTime();

inline constexpr int kFramesPerSecond = 60;

// Let the others run meanwhile. They return false at once in a thread that doesn't take turns.
bool SleepInTurns(uint32_t milliseconds = 1);
bool SleepUntilNextFrame();

// The place of a thread among the others.
class Turn {
 public:
  void Enter();  // called by the thread that has started this one
  void Begin();  // the thread itself: waits for its first turn
  void End();    // the last thing that it does

 private:
  friend struct Turns;
  uint64_t wakes_at_ = 0, number_ = 0;
  Gate may_go_;
};

}  // namespace guest
