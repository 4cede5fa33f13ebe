#include "game/input/pad_state.h"

#include "game/core/globals.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

// One for the playback, then one for each user.
constexpr title::Global<GamepadRecord> kGamepads{0x8270A6C0};
constexpr title::Global<PadState> kPads{0x8270A728};

struct Keystrokes {
  Vector<KeystrokeEntry> down, up;
};
constexpr title::Global<Keystrokes> kKeystrokes{0x8270A818};
constexpr title::Global<Be<int32_t>> kKeystrokeFrame{0x8270A6FC};
constexpr title::Global<Be<uint32_t>> kInputFocusPad{0x826A2758};

constexpr float kTriggerScale = 1.0f / 255;
constexpr title::Float kStickScale{0x820100D0};
constexpr title::Double kDeadZone{0x820100D8}, kSmallestLength{0x8200C010};
// A stick counts as pushed when it is beyond these. In menus, it is at rest within the last.
constexpr title::Float kPushedBack{0x82001430}, kPushedForward{0x82001434}, kRest{0x82001438};

// Keeps the direction and, outside the dead zone, the length.
Float2 ReadStick(int16_t raw_x, int16_t raw_y) {
  const Float2 stick{kStickScale * raw_x, kStickScale * raw_y};
  const float length = std::sqrt(stick.x * stick.x + stick.y * stick.y);
  const Float2 direction = length < kSmallestLength ? Float2{} : stick * (1 / length);
  return direction * (length > kDeadZone ? length : 0);
}

void Update(uint32_t index, uint64_t user_id, const GamepadRecord& gamepad, uint32_t flags = 0) {
  kGamepads[index] = gamepad;
  PadState& pad = kPads[index];
  pad = {user_id,
         TimerGetTime(),
         ReadStick(gamepad.left_x, gamepad.left_y),
         ReadStick(gamepad.right_x, gamepad.right_y),
         kTriggerScale * gamepad.left_trigger,
         kTriggerScale * gamepad.right_trigger,
         gamepad.buttons | flags,
         pad.buttons};
}

uint32_t Checked(uint32_t user) { return user < kUserCount ? user : 0; }
bool IsPlayingBack() { return !TimerIsPaused() && GetTimeSource(); }

}  // namespace

int Pushed(float axis) { return (axis > kPushedForward) - (axis < kPushedBack); }

Float2 GetStickDirection(Float2 stick) {
  const float length = std::sqrt(stick.x * stick.x + stick.y * stick.y);
  if (length < kRest) return {};
  return length > 1 ? stick * (1 / length) : stick;
}

PadDirections PadState::GetDirections() const {
  const auto [x, y] = GetStickDirection(left_stick);
  return {.up = Pushed(y) > 0 || buttons & kPadUp,
          .down = Pushed(y) < 0 || buttons & kPadDown,
          .left = Pushed(x) < 0 || buttons & kPadLeft,
          .right = Pushed(x) > 0 || buttons & kPadRight};
}

Float2 PadState::GetPush() const {
  const auto axis = [this](float stick, PadButton forward, PadButton back) {
    const int by_button = !!(buttons & forward) - !!(buttons & back);
    return by_button ? static_cast<float>(by_button) : stick;
  };
  return {axis(left_stick.x, kPadRight, kPadLeft), axis(left_stick.y, kPadUp, kPadDown)};
}

const PadState* GetPadState(uint32_t user) { return &kPads[IsPlayingBack() ? 0 : 1 + user]; }
const PadState* GetPadStateChecked(uint32_t user) { return GetPadState(Checked(user)); }
const PadState* GetActivePadState() { return GetPadStateChecked(*kActiveUser); }
const PadState* GetUserPadState(uint32_t user) { return &kPads[1 + Checked(user)]; }
const GamepadRecord* GetRawGamepad(uint32_t user) { return &kGamepads[1 + Checked(user)]; }

void UpdatePadState(uint32_t user, const GamepadRecord* gamepad) {
  Update(1 + user, GetUserXuidByIndex(user), *gamepad,
         console::IsPressedByKeyboard(user) ? PadState::kByKeyboard : 0);
}
void UpdatePlaybackPadState(const GamepadRecord* gamepad) { Update(0, 0, *gamepad); }

void BeginKeystrokeFrame() {
  const int32_t frame = TimerGetUpdateCount();
  if (frame == *kKeystrokeFrame) return;
  kKeystrokes->down.clear();
  kKeystrokes->up.clear();
  *kKeystrokeFrame = frame;
}
void AddKeyDown(uint32_t key, uint32_t flags) { kKeystrokes->down.push_back({key, flags}); }
void AddKeyUp(uint32_t key, uint32_t flags) { kKeystrokes->up.push_back({key, flags}); }
const Vector<KeystrokeEntry>* GetKeyDownList() { return &kKeystrokes->down; }

uint32_t GetInputFocusPad() { return *kInputFocusPad; }
void SetInputFocusPad(uint32_t pad) { *kInputFocusPad = pad; }
void ClearInputFocusPad() { *kInputFocusPad = kNoPad; }

RELEASE_AT_END(ResetGlobal(kKeystrokes));
GUEST_FUNCTION(0x82216A30, GetPadState);
GUEST_FUNCTION(0x82216B48, GetPadStateChecked);
GUEST_FUNCTION(0x82216BD0, GetActivePadState);
GUEST_FUNCTION(0x82216C78, GetUserPadState);
GUEST_FUNCTION(0x82216C50, GetRawGamepad);
GUEST_FUNCTION(0x82216D50, UpdatePadState);
GUEST_FUNCTION(0x82216FB0, UpdatePlaybackPadState);
GUEST_FUNCTION(0x822172D8, BeginKeystrokeFrame);
GUEST_FUNCTION(0x82217338, AddKeyDown);
GUEST_FUNCTION(0x82217378, AddKeyUp);
GUEST_FUNCTION(0x82216AB0, GetKeyDownList);
GUEST_FUNCTION(0x82216D20, GetInputFocusPad);
GUEST_FUNCTION(0x82216D30, SetInputFocusPad);
GUEST_FUNCTION(0x82216D40, ClearInputFocusPad);

}  // namespace tavrin
