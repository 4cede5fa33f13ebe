#include "game/engine/timer_table.h"

#include <gtest/gtest.h>

#include <cmath>

#include "game/core/title.h"
#include "tests/clock.h"

namespace tavrin {
namespace {

constexpr title::Global<TimerRecord> kTimers{0x8270A3D8};
constexpr double kStep = 1.0 / 60;

int paused = 0, resumed = 0;
void CountPause(TimeSource*) { ++paused; }
void CountResume(TimeSource*) { ++resumed; }

// Gives each update the same number of ticks, of which a second has 1000.
struct Metronome : Extends<Metronome, TimeSource> {
  uint64_t ticks = 20;
};
GUEST_TABLE(Metronome, 0, {kOnTimerPause, Fn<CountPause>}, {kOnTimerResume, Fn<CountResume>});

struct Timers : testing::Test {
  Timers() {
    InitTimers();
    for (int i = 0; i < 4; ++i) kTimers[i].frequency = 1000;
    TimeSource::next_ticks = [](TimeSource* source) {
      return static_cast<Metronome*>(source)->ticks;
    };
    SetTimeSource(source.get());
  }
  ~Timers() {
    SetTimeSource(nullptr);
    TimeSource::next_ticks = before;
  }

  TimeSource::NextTicks* const before = TimeSource::next_ticks;
  RefPtr<Metronome> source = new Metronome;
};

TEST_F(Timers, AdvanceByWhatTheSourceSays) {
  TimerSetScale(0.5, Clock::kSecondPlayer);
  for (int i = 0; i < 3; ++i) UpdateTimers();
  EXPECT_DOUBLE_EQ(TimerGetTime(), 0.06);
  EXPECT_DOUBLE_EQ(TimerGetDelta(Clock::kSecondPlayer), 0.01);
  EXPECT_DOUBLE_EQ(TimerGetTime(Clock::kSecondPlayer), 0.03);
  EXPECT_DOUBLE_EQ(TimerGetRawTime(Clock::kSecondPlayer), 0.06);
  EXPECT_EQ(TimerGetFrameCount(), 4);
  EXPECT_EQ(*TimerDeltaTicksPtr(), 20);

  source->ticks = 0;  // this frame didn't happen
  UpdateTimers();
  EXPECT_EQ(TimerGetDelta(), 0);
  EXPECT_DOUBLE_EQ(TimerGetTime(), 0.06);
  EXPECT_EQ(TimerGetUpdateCount(), 4);
}

TEST(TimersWithoutASource, AdvanceWithTheClock) {
  tests::StoppedClock clock;
  InitTimers();
  const double start = TimerNowSeconds();
  for (const double seconds : {0.25, 0.5}) {
    clock.Pass(seconds);
    UpdateTimers();
    EXPECT_DOUBLE_EQ(TimerGetDelta(), seconds);
  }
  EXPECT_DOUBLE_EQ(TimerGetTime(), 0.75);
  EXPECT_NEAR(TimerNowSeconds() - start, 0.75, 1e-6);

  for (const double seconds : {3600.0, 0.2}) {
    clock.Pass(seconds);
    DropTimeBefore(0.5);
    UpdateTimers();
    EXPECT_NEAR(TimerGetDelta(), std::min(seconds, 0.5), 1e-6);
  }
}

TEST_F(Timers, APausedOneStandsOrTakesASingleStep) {
  TimerSetScale(2, Clock::kSecondPlayer);
  TimerPause(Clock::kSecondPlayer);
  UpdateTimers();
  EXPECT_TRUE(TimerIsFrozenThisFrame(Clock::kSecondPlayer));
  EXPECT_EQ(TimerGetTime(Clock::kSecondPlayer), 0);
  EXPECT_DOUBLE_EQ(TimerGetUnpausedDelta(Clock::kSecondPlayer), 0.02);
  EXPECT_EQ(TimerGetFrameCount(Clock::kSecondPlayer), 1);
  EXPECT_EQ(TimerGetUpdateCount(Clock::kSecondPlayer), 2);

  StepPausedTimers();
  UpdateTimers();
  EXPECT_FALSE(TimerIsFrozenThisFrame(Clock::kSecondPlayer));
  EXPECT_DOUBLE_EQ(TimerGetDelta(Clock::kSecondPlayer), kStep) << "whatever the scale";
  UpdateTimers();
  EXPECT_TRUE(TimerIsFrozenThisFrame(Clock::kSecondPlayer));
  EXPECT_DOUBLE_EQ(TimerGetTime(Clock::kSecondPlayer), kStep);
  EXPECT_FALSE(TimerIsFrozenThisFrame()) << "a running one takes no step";
  EXPECT_DOUBLE_EQ(TimerGetTime(), 0.06);
}

TEST_F(Timers, TheSourceRestsWhileTheGameIsPaused) {
  paused = resumed = 0;
  TimerPause(Clock::kSecondPlayer);
  EXPECT_EQ(paused, 0) << "only the game clock tells it";
  source->ticks = 1'000'000'000'000;  // hours
  UpdateTimers();
  TimerPause();
  EXPECT_EQ(paused, 1);
  UpdateTimers();
  EXPECT_GE(TimerGetDelta(Clock::kSpare), 0) << "the real clock goes on from where it was";
  EXPECT_LT(TimerGetDelta(Clock::kSpare), 1e9);
  TimerResume();
  EXPECT_EQ(resumed, 1);
  UpdateTimers();
  EXPECT_DOUBLE_EQ(TimerGetDelta(Clock::kSpare), 1e9);
}

TEST_F(Timers, AFifthIsTheSlowest) {
  for (double scale : {0.2, 0.1, -1.0, double{NAN}}) {
    TimerSetScale(scale);
    EXPECT_EQ(TimerGetScale(), 0.2) << scale;
  }
}

TEST_F(Timers, ASnapshotBringsThemBack) {
  UpdateTimers();
  TimerSnapshot snapshot;
  TimerSaveSnapshot(&snapshot);
  TimerSetScale(3);
  UpdateTimers();
  TimerRestoreSnapshot(snapshot);
  EXPECT_DOUBLE_EQ(TimerGetTime(), 0.02);
  EXPECT_EQ(TimerGetScale(), 1);
}

TEST_F(Timers, GoOnAfterADamagedSnapshot) {
  for (Be<double> TimerSnapshot::*const part : {&TimerSnapshot::time, &TimerSnapshot::scale}) {
    for (const double damage : {double{NAN}, double{INFINITY}, -1e300}) {
      TimerSnapshot snapshot;
      TimerSaveSnapshot(&snapshot);
      snapshot.*part = damage;
      TimerRestoreSnapshot(snapshot);
      const double before = TimerGetTime();
      UpdateTimers();
      EXPECT_GT(TimerGetTime(), before) << damage;
    }
  }
}

}  // namespace
}  // namespace tavrin
