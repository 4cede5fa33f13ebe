#include "game/engine/timer_table.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <new>

#include "console/time.h"
#include "game/core/title.h"

namespace tavrin {
namespace {

constexpr int kTimerCount = 4;
constexpr title::Global<TimerRecord> kTimers{0x8270A3D8};
constexpr title::Global<Ptr<TimeSource>> kTimeSource{0x8270A3D0};
constexpr title::Global<Be<double>> kLastSampleTime{0x8270A6B8};  // one for all
constexpr title::Double kSlowestScale{0x820049D0}, kStepSeconds{0x82008B38};

TimerRecord& RecordOf(Clock clock) { return kTimers[static_cast<int>(clock)]; }

// False when the update is left out. A source only replaces the step: the tick stays real, or the
// clocks would jump, even backwards, when a recording has ended.
bool MeasureTicks(TimerRecord* timer) {
  timer->previous_tick = +timer->tick;
  timer->tick = static_cast<int64_t>(TimerNowTicks());
  int64_t ticks = timer->tick - timer->previous_tick;
  TimeSource* const source = *kTimeSource;
  if (source && !kTimers[0].paused) {
    ticks = static_cast<int64_t>(TimeSource::next_ticks(source));
    if (!ticks) return false;
  }
  timer->delta_ticks = ticks;
  return true;
}

void Advance(TimerRecord* timer) {
  const double measured =
      static_cast<double>(timer->delta_ticks) / static_cast<double>(timer->frequency);
  timer->measured = measured;
  const bool paused = timer->paused, step = paused && timer->step;
  timer->frozen = paused && !step;
  if (step) timer->step = false;
  const double raw_delta = step ? kStepSeconds : paused ? 0 : measured;
  const double delta = paused ? raw_delta : measured * timer->scale;
  timer->raw_delta = raw_delta;
  timer->delta = delta;
  if (timer->frozen) return;
  timer->raw_time = timer->raw_time + raw_delta;
  timer->time = timer->time + delta;
  ++timer->frame_count;
}

void SampleFrameRate(TimerRecord* timer) {
  const double now = static_cast<double>(TimerNowTicks()) / static_cast<double>(timer->frequency);
  timer->samples[timer->sample] = static_cast<float>(1 / (now - *kLastSampleTime));
  *kLastSampleTime = now;
  timer->sample = (timer->sample + 1) % 10;
  float sum = 0;
  for (float sample : timer->samples) sum += sample;
  timer->frame_rate = sum * 0.1f;
}

void UpdateTimer(TimerRecord* timer) {
  {
    std::scoped_lock guard(timer->lock);
    if (!MeasureTicks(timer)) {
      timer->delta = 0;
      timer->raw_delta = 0;
      return;
    }
    Advance(timer);
  }
  SampleFrameRate(timer);
  ++timer->update_count;
}

// Whether a clock can go on from there. It would stand still if its time were not a number, or so
// large that adding a frame doesn't change it.
bool CanRun(const TimerSnapshot& clock) {
  constexpr double kLongest = 1e9;  // seconds
  for (const double value :
       {clock.delta, clock.raw_delta, clock.time, clock.raw_time, clock.scale, clock.measured})
    if (!(std::abs(value) < kLongest)) return false;
  return clock.scale > 0;
}

TimerRecord* TimerRecordInit(TimerRecord* timer) { return ::new (timer) TimerRecord; }

}  // namespace

void ResetTimers() {
  for (int i = 0; i < kTimerCount; ++i) TimerRecordInit(&kTimers[i]);
}

void InitTimers() {
  for (int i = 0; i < kTimerCount; ++i) {
    TimerRecord& timer = kTimers[i];
    Be<uint64_t> frequency;
    console::QueryTickFrequency(&frequency);
    timer.frequency = static_cast<int64_t>(frequency);
    timer.previous_tick = timer.tick = static_cast<int64_t>(TimerNowTicks());
    timer.delta_ticks = 0;
  }
}

void UpdateTimers() {
  for (int i = 0; i < kTimerCount; ++i) UpdateTimer(&kTimers[i]);
}

void DropTimeBefore(double seconds) {
  for (int i = 0; i < kTimerCount; ++i) {
    const auto kept = static_cast<int64_t>(seconds * static_cast<double>(kTimers[i].frequency));
    kTimers[i].tick = std::max(+kTimers[i].tick, static_cast<int64_t>(TimerNowTicks()) - kept);
  }
}

uint64_t TimerNowTicks() { return console::ReadTimeBaseCounter(); }
double TimerNowSeconds(Clock clock) {
  return TimerTicksToSeconds(static_cast<int64_t>(TimerNowTicks()), clock);
}
double TimerTicksToSeconds(int64_t ticks, Clock clock) {
  return static_cast<double>(ticks) / static_cast<double>(RecordOf(clock).frequency);
}

double TimerGetDelta(Clock clock) { return RecordOf(clock).delta; }
double TimerGetRawDelta(Clock clock) { return RecordOf(clock).raw_delta; }
double TimerGetTime(Clock clock) { return RecordOf(clock).time; }
double TimerGetRawTime(Clock clock) { return RecordOf(clock).raw_time; }
double TimerGetUnpausedDelta(Clock clock) { return RecordOf(clock).measured; }
double TimerGetScale(Clock clock) { return RecordOf(clock).scale; }
float TimerGetFrameRate(Clock clock) { return RecordOf(clock).frame_rate; }
int32_t TimerGetFrameCount(Clock clock) { return RecordOf(clock).frame_count; }
int32_t TimerGetUpdateCount(Clock clock) { return RecordOf(clock).update_count; }
bool TimerIsDue(double seconds, Clock clock, double shift) {
  const double now = TimerGetTime(clock) + shift;
  return std::floor(now / seconds) != std::floor((now - TimerGetDelta(clock)) / seconds);
}
bool TimerIsPaused(Clock clock) { return RecordOf(clock).paused; }
bool TimerIsFrozenThisFrame(Clock clock) { return RecordOf(clock).frozen; }
const Be<int64_t>* TimerDeltaTicksPtr(Clock clock) { return &RecordOf(clock).delta_ticks; }

void TimerPause(Clock clock) {
  if (clock == Clock::kGame && *kTimeSource) (*kTimeSource)->OnTimerPause();
  RecordOf(clock).paused = true;
}
void TimerResume(Clock clock) {
  if (clock == Clock::kGame && *kTimeSource) (*kTimeSource)->OnTimerResume();
  RecordOf(clock).paused = false;
}
void StepPausedTimers() {
  for (int i = 0; i < kTimerCount; ++i)
    if (kTimers[i].paused) kTimers[i].step = true;
}

void TimerSetScale(double scale, Clock clock) {
  std::scoped_lock guard(RecordOf(clock).lock);
  RecordOf(clock).scale = scale > kSlowestScale ? scale : kSlowestScale;
}

void SetTimeSource(TimeSource* source) { *kTimeSource = source; }
TimeSource* GetTimeSource() { return *kTimeSource; }

void TimerSaveSnapshot(TimerSnapshot* snapshot, Clock clock) {
  const TimerRecord& from = RecordOf(clock);
  *snapshot = {from.delta, from.raw_delta, from.time, from.raw_time, from.scale, from.measured};
}
void TimerRestoreSnapshot(const TimerSnapshot& snapshot, Clock clock) {
  if (!CanRun(snapshot)) return guest::LogError("a recording is damaged: its clock can't run");
  TimerRecord& to = RecordOf(clock);
  to.delta = snapshot.delta;
  to.raw_delta = snapshot.raw_delta;
  to.time = snapshot.time;
  to.raw_time = snapshot.raw_time;
  to.scale = snapshot.scale;
  to.measured = snapshot.measured;
}

GUEST_FUNCTION(0x82215F78, TimerRecordInit);
GUEST_FUNCTION(0x822167B0, InitTimers);
GUEST_FUNCTION(0x82216870, UpdateTimers);
GUEST_FUNCTION(0x822164C0, UpdateTimer);
GUEST_FUNCTION(0x82216098, TimerNowTicks);
GUEST_FUNCTION(0x82216038, TimerNowSeconds);
GUEST_FUNCTION(0x822160C0, TimerTicksToSeconds);
GUEST_FUNCTION(0x822160F8, TimerGetDelta);
GUEST_FUNCTION(0x82216110, TimerGetRawDelta);
GUEST_FUNCTION(0x82216128, TimerGetTime);
GUEST_FUNCTION(0x82216140, TimerGetRawTime);
GUEST_FUNCTION(0x822162D0, TimerGetUnpausedDelta);
GUEST_FUNCTION(0x82216390, TimerGetScale);
GUEST_FUNCTION(0x82216300, TimerGetFrameRate);
GUEST_FUNCTION(0x822162A0, TimerGetFrameCount);
GUEST_FUNCTION(0x822162B8, TimerGetUpdateCount);
GUEST_FUNCTION(0x82216288, TimerIsPaused);
GUEST_FUNCTION(0x822162E8, TimerIsFrozenThisFrame);
GUEST_FUNCTION(0x82216418, TimerDeltaTicksPtr);
GUEST_FUNCTION(0x82216158, TimerPause);
GUEST_FUNCTION(0x822161C0, TimerResume);
GUEST_ALIAS(0x82216228, TimersLatchPause, StepPausedTimers);
GUEST_FUNCTION(0x82216318, TimerSetScale);
GUEST_FUNCTION(0x822163A8, SetTimeSource);
GUEST_FUNCTION(0x82216408, GetTimeSource);
GUEST_FUNCTION(0x82216478, TimerSaveSnapshot);
GUEST_FUNCTION(0x82216430, TimerRestoreSnapshot);

}  // namespace tavrin
