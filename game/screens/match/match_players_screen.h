#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct Layout;
struct MatchSession;

// Lists the players of a match. The player can open their gamer cards, or review them.
struct MatchPlayersScreen : Extends<MatchPlayersScreen, ScreenBase> {
  MatchPlayersScreen();

  RefPtr<Layout> layout;     // +4896
  RefPtr<Carousel> players;  // +4900: with a layout for each
  RefPtr<Layout> unused_4904[5];
  Be<uint32_t> unused_4924;
  Be<double> move_time;        // +4928: when the player last moved
  Vector3 position{0, 1, 0};   // +4936: of the layout
  RefPtr<MatchSession> match;  // +4948
};
GUEST_SIZE(MatchPlayersScreen, 4952);

}  // namespace tavrin
