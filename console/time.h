#pragma once

#include "guest/scalar.h"

namespace console {

// A clock that never goes back and is the same on all threads, in ticks.
uint64_t ReadTimeBaseCounter();
// How many ticks a second has, the same on every machine: recordings store ticks.
bool QueryTickFrequency(guest::Be<uint64_t>* frequency);

}  // namespace console
