#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "game/frontend/screen_base.h"
#include "game/input/pad_state.h"
#include "runtime/input/input_system.h"
#include "tests/clock.h"
#include "tests/folder.h"
#include "tests/recorder.h"
#include "tests/virtual_pad.h"

namespace tests {

// The whole sample title with its own main function, played with two controllers. It stands still
// between the frames that the test runs. Each counts as a sixtieth of a second, however long it
// takes.
class PlayedTitle {
 public:
  PlayedTitle();   // until the first page is there
  ~PlayedTitle();  // asks the title to end, and waits for it

  // Runs frames with these buttons of both pads held.
  void Frames(int count, uint16_t first = 0, uint16_t second = 0);
  void Press(uint16_t first, uint16_t second = 0) {
    Frames(2, first, second);
    Frames(10);
  }
  bool HasEnded() const { return ended_; }
  int frames() const { return frames_; }

  // Warnings, errors and broken invariants since the last call.
  static std::vector<std::string> TakeComplaints();

 private:
  void Start();
  void Hold(int pad, uint16_t buttons);
  void WaitForFrame();

  const UserFolder user_folder_;
  Recorder recorder_;
  kiv::input::InputSystem input_;
  std::unique_ptr<VirtualPad> pads_[2];
  uint16_t held_[2] = {};
  std::unique_ptr<StoppedClock> clock_;
  int frames_ = 0;
  std::atomic<bool> ended_{false};
};

}  // namespace tests
