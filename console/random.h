#pragma once

#include <cstdint>

namespace console {

// The C library's random numbers. Cards, replays and matches depend on them bit for bit. Each
// thread draws its own sequence, which begins as if seeded with 1. Code that isn't the game's must
// take its random numbers from elsewhere.
void Srand(uint32_t seed);
int Rand();  // 0 to 32767

}  // namespace console
