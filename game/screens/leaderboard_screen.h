#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct LeaderboardView;

// The leaderboards side by side.
struct LeaderboardScreen : Extends<LeaderboardScreen, ScreenBase> {
  LeaderboardScreen();

  Vector<RefPtr<LeaderboardView>> views;  // +4896
  RefPtr<Carousel> carousel;              // +4912: an item for each of them
  Be<double> move_time;                   // +4920: when a player last went somewhere
};
GUEST_SIZE(LeaderboardScreen, 4928);

}  // namespace tavrin
