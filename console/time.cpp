#include "console/time.h"

#include <fmt/chrono.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>
#include <thread>

#include "guest/function.h"
#include "guest/turns.h"

namespace console {
namespace {

using std::chrono::system_clock;

constinit std::atomic<uint64_t> stopped_at = 0;

// For all but files. Runs that are to be the same each time begin at the same moment, and stay
// there while the counter is stopped.
system_clock::time_point GetCalendarTime() {
  using std::chrono::nanoseconds, std::chrono::sys_days;
  constexpr sys_days kStart = std::chrono::year{2020} / 6 / 21;
  if (stopped_at != 0) return kStart;
  if (!guest::TakesTurns()) return system_clock::now();
  return kStart + std::chrono::duration_cast<system_clock::duration>(nanoseconds(guest::GetTime()));
}

}  // namespace

void SleepMilliseconds(uint32_t milliseconds) {
  if (guest::SleepInTurns(milliseconds)) return;
  if (milliseconds)
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
  else
    std::this_thread::yield();
}

void StopTimeBaseCounter(uint64_t tick) { stopped_at = tick; }

uint64_t ReadTimeBaseCounter() {
  if (const uint64_t tick = stopped_at.load(std::memory_order_relaxed)) [[unlikely]]
    return tick;
  return std::max<uint64_t>(guest::GetTime() / (1'000'000'000 / kTickFrequency), 1);
}

bool QueryTickFrequency(guest::Be<uint64_t>* frequency) {
  *frequency = kTickFrequency;
  return true;
}

int64_t Time() { return system_clock::to_time_t(GetCalendarTime()); }

// The clock that files get their times from. It may lag behind the exact clock: by that, a file
// that is written right afterwards would seem older.
void QuerySystemTime(FileTime* time) {
#ifdef CLOCK_REALTIME_COARSE
  timespec exact;
  clock_gettime(CLOCK_REALTIME_COARSE, &exact);
  const auto now = std::chrono::seconds(exact.tv_sec) + std::chrono::nanoseconds(exact.tv_nsec);
#else
  const auto now = system_clock::now().time_since_epoch();
#endif
  *time = ToFileTime(std::chrono::nanoseconds(now).count());
}

uint64_t ToFileTime(int64_t nanoseconds) {
  using Steps = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
  constexpr Steps kFrom1601To1970{116'444'736'000'000'000};
  return (kFrom1601To1970 + std::chrono::floor<Steps>(std::chrono::nanoseconds(nanoseconds)))
      .count();
}

int CompareTimeStamps(const FileTime* a, const FileTime* b) { return *a < *b ? -1 : *a > *b; }

void QueryLocalTime(LocalTime* time) {
  const auto now = GetCalendarTime();
  const time_t seconds = system_clock::to_time_t(now);
  const tm local = fmt::localtime(seconds);
  const auto milliseconds =
      std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch()).count() % 1000;
  *time = {local.tm_year + 1900, local.tm_mon + 1, local.tm_wday, local.tm_mday,
           local.tm_hour,        local.tm_min,     local.tm_sec,  milliseconds};
}

GUEST_FUNCTION(0x8216E088, QuerySystemTime);
GUEST_FUNCTION(0x8216DFB0, CompareTimeStamps);
GUEST_FUNCTION(0x8216E0D8, QueryLocalTime);

}  // namespace console
