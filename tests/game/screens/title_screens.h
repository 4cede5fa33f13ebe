#pragma once

#include <gtest/gtest.h>

#include "game/frontend/screen_manager.h"
#include "tests/clock.h"
#include "tests/folder.h"

namespace tests {

// The screens of the sample title, in front of a new player. Nothing is drawn, and nobody waits for
// the clock.
struct TitleScreens : testing::Test {
  TitleScreens();
  ~TitleScreens() override;

  // With these buttons on the first two pads.
  void Frames(int count, uint16_t first = 0, uint16_t second = 0);
  // For one frame, and waits for what comes of it.
  void Press(uint16_t first, uint16_t second = 0);
  // Answers null when another class of screens comes.
  template <class T>
  tavrin::RefPtr<T> Show(const char* name) {
    tavrin::ShowScreenByName(name, 0);
    return Shown<T>();
  }
  template <class T>
  static tavrin::RefPtr<T> Shown() {
    const tavrin::RefPtr<tavrin::ScreenBase> shown = tavrin::GetShownScreen();
    const bool fits = shown && shown->table == guest::virtual_table<T>.address();
    return fits ? static_cast<T*>(shown.get()) : nullptr;
  }

  StoppedClock clock;
  const UserFolder user;
};

}  // namespace tests
