#pragma once

#include "game/engine/timer_table.h"

namespace tavrin {

// A game goes from kLoading over kReady, kDealing, kPlaying and kClosing to kResults, and from
// there to kDealing again.
enum class PlayState : int32_t {
  kResults,
  kLoading,
  kDealing,  // the cards fly in
  kPlaying,
  kClosing,  // the cards burst away
  kReady,    // until the player presses A, or all players of a match are
};

// The state that a game is in, and since when.
struct CurrentPlayState {
  Be<PlayState> value;
  Be<int32_t> frame;
  Be<double> time;

  operator PlayState() const { return value; }
  // Also when it is the same: its time starts anew.
  void Set(PlayState to) {
    value = to;
    frame = TimerGetFrameCount();
    time = TimerGetTime();
  }
  float Seconds() const { return static_cast<float>(TimerGetTime() - time); }
};
GUEST_SIZE(CurrentPlayState, 16);

}  // namespace tavrin
