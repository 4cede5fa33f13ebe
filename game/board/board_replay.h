#pragma once

#include "game/input/replay_recorder.h"

namespace tavrin {

struct PlayBoard;

// The whole state of a board at one frame of a recording.
struct ReplayKeyframe {
  Be<uint32_t> frame;
  TimerSnapshot clock;  // +8
  Be<uint32_t> size;    // +56: of the state in bytes
  Ptr<uint8_t> state;   // +60
};
GUEST_SIZE(ReplayKeyframe, 64);

// A recording of a game that also keeps states of the board, so that a viewer can jump back and
// forth.
struct BoardReplay : Extends<BoardReplay, ReplayRecorder> {
  static constexpr uint32_t kComplete = 0xACDCACDC;
  // In bytes. A player's own may be larger than those that are shared, as it has as many frames as
  // the machine could make.
  static constexpr uint32_t kLargest = 4'000'000, kLargestShared = 512'000;

  ~BoardReplay();

  Be<uint32_t> next_keyframe;        // +216: the next one that playback comes to
  Be<double> keyframe_time;          // +224: of the last one, on the clock that never slows
  Ptr<PlayBoard> board;              // +232: not owned
  Vector<ReplayKeyframe> keyframes;  // +236
  Be<uint32_t> mark;                 // +252: kComplete once all of it was written or read
  // Whether the cursor follows swapped cards: when the game was recorded, and as this player has
  // set it.
  Be<uint32_t> cursor_follows = 1u;      // +256
  Be<uint32_t> own_cursor_follows = 1u;  // +260

  // Ties a board to the recording, and puts it into the recording's first state if there is one.
  void RestoreInitial(PlayBoard* board);
  bool IsIncomplete() const;
};
GUEST_SIZE(BoardReplay, 264);

}  // namespace tavrin
