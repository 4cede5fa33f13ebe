#include "game/scene/pad_vibration.h"

#include <gtest/gtest.h>

#include "console/gamepad.h"
#include "game/profile/save_data.h"
#include "runtime/settings.h"
#include "tests/game/scene/world.h"
#include "tests/virtual_pad.h"

namespace tavrin {
namespace {

struct PadVibrations : testing::Test, World {
  PadVibrations() { kiv::settings::mnk_mode.Set(false); }

  // The speeds of both motors in hundredths of what an effect may ask for.
  std::pair<int, int> Run(double seconds) {
    Frame(seconds);
    SDL_Event event;
    while (SDL_PollEvent(&event)) input.OnEvent(event);
    console::ControllerState state;
    console::GetControllerState(0, &state);
    return {(pad.motors.left + 100) / 328, (pad.motors.right + 100) / 328};
  }

  kiv::input::InputSystem input;
  tests::VirtualPad pad;
};

TEST_F(PadVibrations, TheLatestHasThePad) {
  const auto soft = Load("rumble/soft", "lifetime = 1 left_motor = 0.2 right_motor = 0.1");
  const auto hard = Load("rumble/hard", "lifetime = 0.5 left_motor = 0.8 right_motor = 1");
  Run(0.1);
  ToggleSaveOption(SaveData::kVibration);
  const auto first = soft->Spawn({});
  EXPECT_EQ(Run(0.1), std::pair(0, 0));
  ToggleSaveOption(SaveData::kVibration);
  EXPECT_EQ(Run(0.1), std::pair(20, 10));
  const auto second = hard->Spawn({});
  EXPECT_EQ(Run(0.1), std::pair(80, 100));
  EXPECT_FALSE(first->active);
  Run(0.3);
  EXPECT_EQ(Run(0.2), std::pair(0, 0));
  FinishSaving();
}

}  // namespace
}  // namespace tavrin
