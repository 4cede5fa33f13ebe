#include "game/input/input_component.h"

#include <cstring>

#include "console/gamepad.h"
#include "game/core/field.h"
#include "game/data/settings_object.h"
#include "game/engine/active_user.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/input/pad_state.h"
#include "game/input/replay_recorder.h"

namespace tavrin {
namespace {

constexpr title::Text kIsRecording{0x82029B3C}, kUnusedValue{0x82029B30};

// Unplugging a pad releases all its buttons.
void ReadPad(uint32_t user) {
  console::ControllerState state;
  if (console::GetControllerState(user, &state) == console::kSuccess)
    return UpdatePadState(user, &state.gamepad);
  constexpr GamepadRecord kNothing{};
  if (std::memcmp(GetRawGamepad(user), &kNothing, sizeof kNothing) != 0 ||
      GetUserPadState(user)->previous_buttons)
    UpdatePadState(user, &kNothing);
}

void ReadKey() {
  BeginKeystrokeFrame();
  console::KeystrokeRecord key;
  if (!GetSettings()->keyboard_enabled ||
      console::XamInputGetKeystrokeEx(0, 2, &key) != console::kSuccess)
    return;
  constexpr struct {
    uint32_t from, to;
  } kFlags[] = {{console::kKeyWithControl, kWithControl},
                {console::kKeyWithShift, kWithShift},
                {console::kKeyWithAlt, kWithAlt},
                {console::kKeyRepeated, kRepeated}};
  uint32_t flags = 0;
  for (const auto& flag : kFlags)
    if (key.flags & flag.from) flags |= flag.to;
  (key.flags & console::kKeyDown ? AddKeyDown : AddKeyUp)(key.virtual_key, flags);
}

void InputComponentStart(InputComponent* component) {
  console::XamInputGetCapabilities(1, 2, nullptr);
  component->is_recording = GetOrCreateTuningValue(kIsRecording);
  component->unused_144 = GetOrCreateTuningValue(kUnusedValue);
}

void InputComponentUpdate(InputComponent* component, uint32_t /*frame*/) {
  for (uint32_t user = 0; user < kUserCount; ++user) ReadPad(user);
  ReplayRecorder* const recorder = TimerIsPaused() ? nullptr : component->recorder.get();
  const bool is_recording = recorder && recorder->state == ReplayState::kRecording;
  component->is_recording->Set(is_recording);
  component->unused_144->Set(0);
  if (recorder) recorder->Update();
  ReadKey();
}

}  // namespace

GUEST_ALIAS(0x821DEFA8, CreateInputComponent, Create<InputComponent>);
GUEST_ALIAS(0x821DEDF8, InputComponentDtor, guest::Destruct<InputComponent>);
GUEST_ALIAS(0x821DF050, InputComponentDelete, guest::Delete<InputComponent>);
GUEST_ALIAS(0x821DEDE8, InputComponentDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x821DEEA8, InputComponentStart);
GUEST_FUNCTION(0x821DEBC0, InputComponentUpdate);
GUEST_ALIAS(0x821DEBB8, InputComponentSetTarget, SetField<&InputComponent::recorder>);
GUEST_TABLE(InputComponent, 0x82029AB8, {kStart, Fn<InputComponentStart>},
            {kUpdate, Fn<InputComponentUpdate>});

}  // namespace tavrin
