#pragma once

#include <gtest/gtest.h>

#include "game/input/pad_state.h"
#include "tests/clock.h"
#include "tests/folder.h"

namespace tavrin {
struct GameScreen;
}

namespace tests {

// The sample title's pages and games, frame by frame. Nothing is drawn, and time passes only with
// the frames.
struct TitleInPlay : testing::Test {
  TitleInPlay();
  ~TitleInPlay() override;

  // Runs frames with these buttons of two pads held.
  void Frames(int count, uint16_t first = 0, uint16_t second = 0);
  void Press(uint16_t first, uint16_t second = 0) {
    Frames(1, first, second);
    Frames(10);
  }

  // Called once a frame, before the game reads the pads.
  virtual void AfterPads() {}

  // What a game has posted since the last call: leaderboards, each with a property and its value.
  // The thread that posts holds the screen, which had so many holders before the game ended.
  std::string TakePosted(const tavrin::GameScreen& game, int32_t holders);

  // Triggers and stick of the first pad.
  uint8_t left_trigger = 0, right_trigger = 0;
  int16_t right_stick = 0;  // sideways
  StoppedClock clock;
  const UserFolder user;
};

}  // namespace tests
