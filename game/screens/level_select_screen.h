#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;

// Lists the puzzles, in groups of five that are unlocked one after the other.
struct LevelSelectScreen : Extends<LevelSelectScreen, ScreenBase> {
  LevelSelectScreen();

  Be<double> move_time;            // +4896: when the player last moved
  RefPtr<Carousel> groups;         // +4904: each is a layout with a carousel of its puzzles
  RefPtr<Definition> turn_effect;  // +4908

  // Selects a puzzle by its place in the list, or the last one that is shown.
  void SelectEntry(uint32_t entry);
};
GUEST_SIZE(LevelSelectScreen, 4912);

}  // namespace tavrin
