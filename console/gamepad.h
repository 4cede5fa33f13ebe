#pragma once

#include "console/error.h"
#include "guest/scalar.h"
#include "runtime/input/buttons.h"

// Controllers and the keyboard. Users are 0 to 3, each with a controller of their own.
namespace console {

using kiv::input::KeystrokeFlag, kiv::input::PadButton;
using enum KeystrokeFlag;
using enum PadButton;

// Sticks rest near 0, and up is positive.
struct GamepadRecord {
  guest::Be<uint16_t> buttons;
  guest::Be<uint8_t> left_trigger, right_trigger;
  guest::Be<int16_t> left_x, left_y, right_x, right_y;
};
GUEST_SIZE(GamepadRecord, 12);

struct ControllerState {
  guest::Be<uint32_t> packet;  // another one when something has changed
  GamepadRecord gamepad;       // +4
};
GUEST_SIZE(ControllerState, 16);

// Leaves the state as it was when the user has no controller. The game reads all four in each
// frame; it's notified when one has come or gone since.
Status GetControllerState(uint32_t user, ControllerState* state);
// Whether keys of the keyboard press some of the state that was taken last.
bool IsPressedByKeyboard(uint32_t user);
// Whether the player uses the keyboard rather than a controller, with the keys it has at first.
bool UsesFirstKeys();

// Who plays. Two players with only one controller use it and the keyboard; otherwise the first user
// has both. All users but the first are guests: they leave with their controllers, but not in the
// middle of a game.
enum class Players { kOne, kTwoMeet, kTwoPlay };
// A screen sets this. Only the screen that set it last can go back to one player.
void SetPlayers(const void* screen, Players players);

// What a device can do. The game asks, but ignores the result.
inline Status XamInputGetCapabilities(uint32_t /*user*/, uint32_t /*flags*/, void* /*record*/) {
  return kNotConnected;
}

// How fast the motors turn until they are set again.
struct MotorSpeeds {
  guest::Be<uint16_t> left, right;
};
Status SetControllerVibration(uint32_t user, const MotorSpeeds* speeds);

struct KeystrokeRecord {
  guest::Be<uint16_t> virtual_key;
  guest::Be<char16_t> character;  // 0: the game goes by the key
  guest::Be<uint16_t> flags;
  guest::Be<uint8_t> user, code;
};
GUEST_SIZE(KeystrokeRecord, 8);

// Takes the oldest keystroke of the keyboard, which is the first user's; kEmpty when there is none.
Status XamInputGetKeystrokeEx(uint32_t user, uint32_t flags, KeystrokeRecord* keystroke);

}  // namespace console
