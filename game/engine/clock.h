#pragma once

#include <cstdint>

namespace tavrin {

// The game's clocks, and what goes by each. `timer_table.h` reads and sets them.
enum class Clock : int32_t {
  kGame,          // play and menus: a pause stops it, slow motion slows it
  kSecondPlayer,  // the same for the board of the second player at one machine
  kSpare,
  kInterface,  // never stopped nor slowed: pages with their effects and music, awards
};

}  // namespace tavrin
