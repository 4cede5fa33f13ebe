#include "game/input/input_component.h"

#include <gtest/gtest.h>

#include <memory>

#include "game/data/settings_object.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/input/motors.h"
#include "game/input/pad_state.h"
#include "game/input/replay_recorder.h"
#include "runtime/settings.h"
#include "tests/virtual_pad.h"

namespace tavrin {
namespace {

struct Input : testing::Test {
  Input() {
    kiv::settings::mnk_mode.Set(false);
    InitTimers();
    component->Start();
  }

  void RunFrame() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) input.OnEvent(event);
    UpdateTimers();
    component->Update(0);
  }
  void Key(SDL_Scancode code, uint32_t type, uint16_t modifiers = 0) {
    SDL_Event event{};
    event.type = type;
    event.key.state = type == SDL_KEYDOWN ? SDL_PRESSED : SDL_RELEASED;
    event.key.keysym.scancode = code;
    event.key.keysym.mod = modifiers;
    input.OnEvent(event);
  }

  kiv::input::InputSystem input;
  const RefPtr<InputComponent> component = new InputComponent;
};

TEST_F(Input, APadThatIsPulledOutLetsEverythingGo) {
  auto pad = std::make_unique<tests::VirtualPad>();
  RunFrame();
  pad->Press(SDL_CONTROLLER_BUTTON_A);
  pad->Move(SDL_CONTROLLER_AXIS_LEFTX, 32767);
  RunFrame();
  const PadState& state = *GetUserPadState(0);
  EXPECT_TRUE(state.Pressed(kPadA));
  EXPECT_GT(state.left_stick.x, 0.9f);
  pad.reset();
  RunFrame();
  EXPECT_FALSE(state.Pressed(kPadA));
  EXPECT_EQ(state.left_stick.x, 0.0f);
  EXPECT_EQ(state.previous_buttons, kPadA);
  RunFrame();
  EXPECT_EQ(state.previous_buttons, 0u) << "it was let go once";

  pad = std::make_unique<tests::VirtualPad>();
  RunFrame();
  pad->Move(SDL_CONTROLLER_AXIS_TRIGGERLEFT, 32767);
  RunFrame();
  EXPECT_GT(state.left_trigger, 0.9f);
  pad.reset();
  RunFrame();
  EXPECT_EQ(state.left_trigger, 0.0f);
}

TEST_F(Input, TakesAKeyEachFrame) {
  const auto keys = [&] {
    std::string text;
    for (const KeystrokeEntry& key : *GetKeyDownList())
      text += static_cast<char>(+key.key) + std::to_string(key.flags);
    return text;
  };
  GetSettings()->keyboard_enabled = true;
  Key(SDL_SCANCODE_F, SDL_KEYDOWN, KMOD_LSHIFT);
  Key(SDL_SCANCODE_F, SDL_KEYUP);
  Key(SDL_SCANCODE_R, SDL_KEYDOWN);
  RunFrame();
  EXPECT_EQ(keys(), "F8");
  RunFrame();
  EXPECT_EQ(keys(), "");
  GetSettings()->keyboard_enabled = false;
  RunFrame();
  EXPECT_EQ(keys(), "");

  GetSettings()->keyboard_enabled = true;
  RunFrame();  // takes the last one
  kiv::settings::mnk_mode.Set(true);
  Key(SDL_SCANCODE_C, SDL_KEYDOWN);
  Key(SDL_SCANCODE_F, SDL_KEYDOWN);
  RunFrame();
  EXPECT_EQ(keys(), "F0") << "C moves cards";
  kiv::settings::mnk_mode.Set(false);
}

TEST_F(Input, RunsTheRecording) {
  const RefPtr<ReplayRecorder> recorder = new ReplayRecorder;
  component->recorder = recorder.get();
  recorder->StartRecording();
  for (int i = 0; i < 3; ++i) RunFrame();
  EXPECT_EQ(component->is_recording->value, 1.0);
  const uint32_t frames = recorder->ticks.size();
  EXPECT_GE(frames, 2u);
  TimerPause();
  RunFrame();
  EXPECT_EQ(component->is_recording->value, 0.0);
  EXPECT_EQ(recorder->ticks.size(), frames);
  component->recorder = nullptr;
}

TEST_F(Input, MotorsCanBeStoppedAllAtOnce) {
  tests::VirtualPad pad;
  RunFrame();
  SetMotors(0, 0.5f, 1);
  RunFrame();
  EXPECT_NEAR(pad.motors.left, 16'383, 1);
  EXPECT_NEAR(pad.motors.right, 32'767, 1);
  PadStopAllVibration();
  RunFrame();
  EXPECT_EQ(pad.motors.left | pad.motors.right, 0);
}

}  // namespace
}  // namespace tavrin
