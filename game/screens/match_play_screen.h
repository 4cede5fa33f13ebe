#pragma once

#include "game/screens/game_screen.h"

namespace tavrin {

struct MatchSession;

// The game of this player in a match with others.
struct MatchPlayScreen : Extends<MatchPlayScreen, GameScreen> {
  MatchPlayScreen();
  ~MatchPlayScreen();

  RefPtr<Definition> won_effect, lost_effect;  // +5496
  Be<bool> takes_junk = true;                  // +5504: from the others' hands
  // Each shows a part of the interface while it is 1.
  RefPtr<TuningValue> running_value;  // +5508: this player plays
  RefPtr<TuningValue> turn_value;     // +5512: and has the turn
  RefPtr<MatchSession> match;         // +5516
  RefPtr<TuningValue> intro_value;    // +5520: this player waits for the others
  Be<bool> ended;                     // +5524: the way out begins with the next frame
};
GUEST_SIZE(MatchPlayScreen, 5528);

}  // namespace tavrin
