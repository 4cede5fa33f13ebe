#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct DisplayPanel;
struct GpuSurface;
struct Layout;
struct MatchSession;
struct PlayerStatsRecord;

// Shows the players of a session before a match, with a table of their statistics. When all are
// ready, it counts down and starts the match. After a match, the results can be opened from here.
struct MatchLobbyScreen : Extends<MatchLobbyScreen, ScreenBase> {
  static constexpr uint32_t kRows = 5;

  MatchLobbyScreen();

  Be<bool> has_results;        // +4896: of the last match; X opens them
  Be<bool> has_places = true;  // +4897: shows free places, and lets players say that they are ready
  Be<uint32_t> first_statistic;                      // +4900: in the first column
  RefPtr<Layout> layout;                             // +4904
  RefPtr<Carousel> players;                          // +4908: with a layout for each place
  RefPtr<Carousel> columns;                          // +4912: with a layout for each statistic
  RefPtr<Layout> rows[kRows];                        // +4916: of the players
  Vector<RefPtr<Layout>> column_layouts;             // +4936
  Be<double> move_time;                              // +4952: when the player last moved
  RefPtr<PlayerStatsRecord> statistics[kRows];       // +4960
  RefPtr<MatchSession> match;                        // +4980
  Vector3 position{0, 1, 0};                         // +4984: of the layout
  RefPtr<GpuSurface> taken_texture, public_texture;  // +4996: behind a player, and a free place
  RefPtr<GpuSurface> private_texture;                // +5004: a free place for friends
  Be<double> start_time;                             // +5008: end of the countdown, or 0
  RefPtr<TuningValue> countdown_value;               // +5016: 1 while it runs
  RefPtr<DisplayPanel> countdown;                    // +5020
  // Each shows a different explanation of the buttons while it is 1.
  RefPtr<TuningValue> lobby_legend, results_legend, players_legend;  // +5024
  Be<uint32_t> padding_5036;
};
GUEST_SIZE(MatchLobbyScreen, 5040);

// What the question before leaving answers.
inline constexpr title::Text kLeaveMatchCommand{0x82003294};

}  // namespace tavrin
