#pragma once

#include "game/screens/play/game_screen.h"

namespace tavrin {

struct MatchSession;

// This player's game in a match against others.
struct MatchPlayScreen : Extends<MatchPlayScreen, GameScreen> {
  MatchPlayScreen();
  ~MatchPlayScreen();

  RefPtr<Definition> won_effect, lost_effect;  // +5496
  Be<bool> takes_junk = true;                  // +5504: from the others' hands
  // Each shows a part of the interface while it is 1.
  RefPtr<TuningValue> running_value;  // +5508: this player is playing
  RefPtr<TuningValue> turn_value;     // +5512: it's this player's turn
  RefPtr<MatchSession> match;         // +5516
  RefPtr<TuningValue> intro_value;    // +5520: this player is waiting for the others
  Be<bool> ended;                     // +5524: the next frame leaves the match
  Be<bool> result_due;                // this player's game is over, but hasn't been counted yet
};
GUEST_SIZE(MatchPlayScreen, 5528);

}  // namespace tavrin
