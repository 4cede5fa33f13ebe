#pragma once

#include "game/engine/timer_table.h"

namespace tavrin {

// A game goes through kLoading, kReady, kDealing, kPlaying, kClosing and kResults, and from there
// back to kDealing.
enum class PlayState : int32_t {
  kResults,
  kLoading,
  kDealing,  // the cards fly in
  kPlaying,
  kClosing,  // the cards burst away
  kReady,    // waits until the player presses A, or all players of a match are ready
};

// The state that a game is in, and since when.
struct CurrentPlayState {
  Be<PlayState> value;
  Be<int32_t> frame;
  Be<double> time;

  operator PlayState() const { return value; }
  // Restarts the state's time, even if the state stays the same.
  void Set(PlayState to) {
    value = to;
    frame = TimerGetFrameCount();
    time = TimerGetTime();
  }
  float Seconds() const { return static_cast<float>(TimerGetTime() - time); }
};
GUEST_SIZE(CurrentPlayState, 16);

}  // namespace tavrin
