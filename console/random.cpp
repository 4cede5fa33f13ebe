#include "console/random.h"

namespace console {
namespace {

constinit thread_local uint32_t state = 1;

}  // namespace

void Srand(uint32_t seed) { state = seed; }

int Rand() {
  state = state * 214013 + 2531011;
  return state >> 16 & 0x7FFF;
}

}  // namespace console
