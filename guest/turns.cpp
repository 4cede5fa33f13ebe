#include "guest/turns.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>
#include <mutex>
#include <tuple>
#include <vector>

#include "guest/scalar.h"
#include "guest/system.h"

namespace guest {

// Time passes in steps, two for each frame: in the first, the main thread begins the frame and
// workers do their part; in the second, it ends.
struct Turns {
  static constexpr uint64_t kStepsPerFrame = 2;
  static constexpr uint64_t kStepsPerSecond = kStepsPerFrame * kFramesPerSecond;

  std::mutex mutex;             // for all but the step
  std::vector<Turn*> sleepers;  // and those that haven't begun yet
  uint64_t last_number = 0;
  bool taken = false;  // somebody runs
  std::atomic<uint64_t> step{kStepsPerSecond};

  void Add(Turn* turn, uint64_t wakes_at) {
    turn->wakes_at_ = wakes_at;
    turn->number_ = ++last_number;
    sleepers.push_back(turn);
  }

  // The thread that wakes first is next; of several, the one that went to sleep first.
  void Next() {
    taken = !sleepers.empty();
    if (!taken) return;
    const auto next = std::ranges::min_element(
        sleepers, {}, [](const Turn* turn) { return std::tuple(turn->wakes_at_, turn->number_); });
    Turn* const turn = *next;
    sleepers.erase(next);
    step = std::max(+step, turn->wakes_at_);
    turn->may_go_.Open();
  }
};

namespace {

std::atomic<bool> take_turns{false};
constinit thread_local Turn* own_turn = nullptr;

Turns& GetTurns() {
  static auto* const turns = new Turns;  // outlives every thread
  return *turns;
}

void SleepUntil(uint64_t step) {
  Turn* const turn = own_turn;
  Turns& turns = GetTurns();
  {
    std::scoped_lock lock(turns.mutex);
    turns.Add(turn, step);
    turns.Next();
  }
  turn->Begin();
}

}  // namespace

void TakeTurns(bool on) { take_turns = on; }
bool TakesTurns() { return take_turns; }

uint64_t GetTime() {
  if (take_turns) return GetTurns().step * 1'000'000'000 / Turns::kStepsPerSecond;
#ifdef CLOCK_BOOTTIME  // elsewhere, the steady clock doesn't stand still while the machine sleeps
  timespec now;
  clock_gettime(CLOCK_BOOTTIME, &now);
  return static_cast<uint64_t>(now.tv_sec) * 1'000'000'000 + static_cast<uint64_t>(now.tv_nsec);
#else
  const auto now = std::chrono::steady_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::nanoseconds>(now).count();
#endif
}

bool SleepInTurns(uint32_t milliseconds) {
  if (!own_turn) return false;
  const uint64_t steps = milliseconds * Turns::kStepsPerSecond / 1000;
  SleepUntil(GetTurns().step + std::max<uint64_t>(steps, 1));
  return true;
}

bool SleepUntilNextFrame() {
  if (!own_turn) return false;
  SleepUntil((GetTurns().step / Turns::kStepsPerFrame + 1) * Turns::kStepsPerFrame);
  return true;
}

void WaitOnWord(const uint32_t* word, uint32_t value, int milliseconds) {
  if (!SleepInTurns()) SleepOnWord(word, value, milliseconds);
}

void Turn::Enter() {
  Turns& turns = GetTurns();
  std::scoped_lock lock(turns.mutex);
  turns.Add(this, turns.step);
  if (!turns.taken) turns.Next();
}

void Turn::Begin() {
  may_go_.Pass();
  own_turn = this;
}

void Turn::End() {
  own_turn = nullptr;
  Turns& turns = GetTurns();
  std::scoped_lock lock(turns.mutex);
  turns.Next();
}

}  // namespace guest
