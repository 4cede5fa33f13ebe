#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Layout;
struct PlayerStatsRecord;
struct TextGrid;

// Compares the statistics of a match's players.
struct PlayerStatsScreen : Extends<PlayerStatsScreen, ScreenBase> {
  static constexpr uint32_t kPanels = 5;

  PlayerStatsScreen();

  Be<int32_t> selected;            // +4896
  RefPtr<Layout> panels[kPanels];  // +4900: of the players
  RefPtr<RefCountedObject> unused_4920[5];
  Vector<RefPtr<PlayerStatsRecord>> players;  // +4940: null while a player's haven't come
  Be<double> move_time;                       // +4960: when the player last moved
  Be<uint32_t> unused_4968;
  Vector3 position{0, 1, 0};  // +4972
  RefPtr<TextGrid> table;     // +4984
  Be<float> first_row;        // +4988: of the table; the fraction is scrolled away
};
GUEST_SIZE(PlayerStatsScreen, 4992);

}  // namespace tavrin
