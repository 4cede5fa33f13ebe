#include "console/random.h"

#include "guest/per_thread.h"

namespace console {
namespace {

GUEST_PER_THREAD constinit guest::PerThread<uint32_t> state{1};

}  // namespace

void Srand(uint32_t seed) { *state = seed; }

int Rand() {
  const uint32_t next = *state * 214013 + 2531011;
  *state = next;
  return next >> 16 & 0x7FFF;
}

}  // namespace console
