#pragma once

#include "game/screens/play/game_screen.h"

namespace tavrin {

struct DisplayPanel;
struct StatsReader;

// A game against the clock.
struct TimedPlayScreen : Extends<TimedPlayScreen, GameScreen> {
  TimedPlayScreen();
  ~TimedPlayScreen();

  Be<double> end_time;              // +5496: on the game clock; 0 while no game runs
  RefPtr<DisplayPanel> clock;       // +5504
  RefPtr<TuningValue> timed_value;  // +5508: 1 while a game runs
  RefPtr<StatsReader> best_score;   // +5512: reads the player's own from the leaderboard
  Be<uint32_t> padding_5516;
};
GUEST_SIZE(TimedPlayScreen, 5520);

}  // namespace tavrin
