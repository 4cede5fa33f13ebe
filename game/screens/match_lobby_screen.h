#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct DisplayPanel;
struct GpuSurface;
struct Layout;
struct MatchSession;
struct PlayerStatsRecord;

// The players of a session before a match, with a table of what they have done. When all are ready
// it counts down and starts the match. After a match it also shows the results.
struct MatchLobbyScreen : Extends<MatchLobbyScreen, ScreenBase> {
  static constexpr uint32_t kRows = 5;

  MatchLobbyScreen();

  Be<bool> has_results;          // +4896: of a match that is over; X leads to them
  Be<bool> has_places = true;    // +4897: shows free places, and players say when they are ready
  Be<uint32_t> first_statistic;  // +4900: in the first column
  RefPtr<Layout> layout;         // +4904
  RefPtr<Carousel> players;      // +4908: a layout for each place
  RefPtr<Carousel> columns;      // +4912: a layout for each statistic
  RefPtr<Layout> rows[kRows];    // +4916: of the players
  Vector<RefPtr<Layout>> column_layouts;             // +4936
  Be<double> move_time;                              // +4952: when the player last went somewhere
  RefPtr<PlayerStatsRecord> statistics[kRows];       // +4960
  RefPtr<MatchSession> match;                        // +4980
  Vector3 position{0, 1, 0};                         // +4984: of the layout
  RefPtr<GpuSurface> taken_texture, public_texture;  // +4996: behind a player, and a free place
  RefPtr<GpuSurface> private_texture;                // +5004: a free place for friends
  Be<double> start_time;                             // +5008: end of the countdown, or 0
  RefPtr<TuningValue> countdown_value;               // +5016: 1 while it runs
  RefPtr<DisplayPanel> countdown;                    // +5020
  // Which help for the buttons is shown.
  RefPtr<TuningValue> lobby_legend, results_legend, players_legend;  // +5024
  Be<uint32_t> padding_5036;
};
GUEST_SIZE(MatchLobbyScreen, 5040);

// Before it is shown.
void SetLobbyHasResults(MatchLobbyScreen* screen, bool has_results);
void SetLobbyHasPlaces(MatchLobbyScreen* screen, bool has_places);

}  // namespace tavrin
