#pragma once

#include "guest/scalar.h"

namespace console {

// May take a little longer: a sleep of 1 ms ends after some 1.1 ms.
void SleepMilliseconds(uint32_t milliseconds);

// Ticks since some moment before the program started, the same on all threads.
uint64_t ReadTimeBaseCounter();
// Ticks in a second. Recordings hold steps in ticks, so it is the same everywhere.
inline constexpr uint64_t kTickFrequency = 50'000'000;
bool QueryTickFrequency(guest::Be<uint64_t>* frequency);
// Lets the counter stand at a tick, and the calendar at some day, until this is called with 0. For
// tests (see tests/clock.h).
void StopTimeBaseCounter(uint64_t tick);

// The C library's time: seconds since 1970.
int64_t Time();

// The time of the calendar, and of files: steps of 100 ns since the year 1601.
using FileTime = guest::Packed<uint64_t>;
void QuerySystemTime(FileTime* time);
uint64_t ToFileTime(int64_t nanoseconds);                     // since 1970
int CompareTimeStamps(const FileTime* a, const FileTime* b);  // -1, 0 or 1

struct LocalTime {
  guest::Be<uint16_t> year, month, day_of_week, day, hour, minute, second, millisecond;
};
GUEST_SIZE(LocalTime, 16);
void QueryLocalTime(LocalTime* time);

}  // namespace console
