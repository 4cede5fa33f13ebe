#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/title.h"
#include "game/engine/clock.h"
#include "guest/lock.h"

namespace tavrin {

// The state of a clock. It advances once a frame. Other threads read it without the lock.
struct TimerRecord {
  Atomic<int32_t> frame_count = 1;   // +0: updates in which it ran
  Atomic<int32_t> update_count = 1;  // +4
  Be<int64_t> frequency;             // +8: ticks in a second
  Be<int64_t> previous_tick, tick, delta_ticks;
  Atomic<double> delta, raw_delta;  // +40: seconds of the last update; raw ones aren't scaled
  Atomic<double> time, raw_time;    // +56: their sums
  Atomic<bool> paused;              // +72
  Be<bool> step;                    // +73: the next update advances it by one frame all the same
  Atomic<bool> frozen;              // +74: the last update found it paused
  Atomic<float> frame_rate;         // +76
  Be<int32_t> sample;               // +80
  Be<float> samples[10];
  Be<bool> fixed_step;
  Be<float> fixed_rate = title::Float{0x8201E5FC};  // +128
  Atomic<double> scale = 1;                         // +136
  Atomic<double> measured;      // +144: the last update's seconds, also when paused
  guest::CriticalSection lock;  // +152
};
GUEST_SIZE(TimerRecord, 184);

// What a recording keeps of a clock.
struct TimerSnapshot {
  Be<double> delta, raw_delta, time, raw_time, scale, measured;
};
GUEST_SIZE(TimerSnapshot, 48);

// Stands in for the tick counter while a recording is played back.
struct TimeSource : RefCountedObject {
  static constexpr Slot<14, void()> kOnTimerPause{};
  static constexpr Slot<15, void()> kOnTimerResume{};

  void OnTimerPause() { Virtual(kOnTimerPause); }
  void OnTimerResume() { Virtual(kOnTimerResume); }

  // Ticks of the next update; 0 leaves the update out. The recorder's room sets it before main.
  using NextTicks = uint64_t(TimeSource* source);
  static inline constinit NextTicks* next_ticks = nullptr;
};

// Puts all four clocks back to 0 and to their normal speed, before the title's start.
void ResetTimers();
// From now on they measure the time.
void InitTimers();
// Main thread, once a frame.
void UpdateTimers();
// Drops the time since the last update, but for the last `seconds` of it.
void DropTimeBefore(double seconds);

uint64_t TimerNowTicks();
double TimerNowSeconds(Clock clock = Clock::kGame);
double TimerTicksToSeconds(int64_t ticks, Clock clock = Clock::kGame);

double TimerGetDelta(Clock clock = Clock::kGame);
double TimerGetRawDelta(Clock clock = Clock::kGame);
double TimerGetTime(Clock clock = Clock::kGame);
double TimerGetRawTime(Clock clock = Clock::kGame);
double TimerGetUnpausedDelta(Clock clock = Clock::kGame);
double TimerGetScale(Clock clock = Clock::kGame);
float TimerGetFrameRate(Clock clock = Clock::kGame);
int32_t TimerGetFrameCount(Clock clock = Clock::kGame);
int32_t TimerGetUpdateCount(Clock clock = Clock::kGame);
// True in one frame of each such interval, at any frame rate.
bool TimerIsDue(double seconds, Clock clock = Clock::kGame, double shift = 0);
bool TimerIsPaused(Clock clock = Clock::kGame);
bool TimerIsFrozenThisFrame(Clock clock = Clock::kGame);
const Be<int64_t>* TimerDeltaTicksPtr(Clock clock = Clock::kGame);

void TimerPause(Clock clock = Clock::kGame);
void TimerResume(Clock clock = Clock::kGame);
// Lets each paused clock run for one frame.
void StepPausedTimers();
// The slowest is a fifth of the normal speed.
void TimerSetScale(double scale, Clock clock = Clock::kGame);

// The source isn't owned; null takes it away.
void SetTimeSource(TimeSource* source);
TimeSource* GetTimeSource();
void TimerSaveSnapshot(TimerSnapshot* snapshot, Clock clock = Clock::kGame);
// Snapshots may come from a file: the clock keeps its own time if it couldn't go on from there.
void TimerRestoreSnapshot(const TimerSnapshot& snapshot, Clock clock = Clock::kGame);

}  // namespace tavrin
