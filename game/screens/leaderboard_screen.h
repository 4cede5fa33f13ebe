#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct LeaderboardView;

// Shows the leaderboards side by side.
struct LeaderboardScreen : Extends<LeaderboardScreen, ScreenBase> {
  LeaderboardScreen();

  Vector<RefPtr<LeaderboardView>> views;  // +4896
  RefPtr<Carousel> carousel;              // +4912: with an item for each view
  Be<double> move_time;                   // +4920: when a player last moved
};
GUEST_SIZE(LeaderboardScreen, 4928);

}  // namespace tavrin
