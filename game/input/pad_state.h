#pragma once

#include "console/gamepad.h"
#include "game/core/types.h"
#include "game/core/vector.h"
#include "game/core/vector3.h"

namespace tavrin {

using console::GamepadRecord, console::PadButton;
using enum PadButton;

// What the player asks for in a menu, by the left stick or the buttons for directions.
struct PadDirections {
  bool up, down, left, right;
};

// A user's pad in this frame.
struct PadState {
  Be<uint64_t> user_id;
  Be<double> time;                        // +8: of the game clock
  Vector2 left_stick, right_stick;        // +16: up to about 1 away from the middle
  Be<float> left_trigger, right_trigger;  // +32: 0 to 1
  Be<uint32_t> buttons;                   // +40
  Be<uint32_t> previous_buttons;

  static constexpr uint32_t kByKeyboard = 0x1'0000;  // among the buttons: keys press some of them

  // Whether a button went down just now.
  bool Pressed(PadButton button) const { return buttons & ~previous_buttons & button; }
  // Yes and no on a page. On a keyboard, the keys that people try first stand for START and BACK.
  bool Accepts() const { return Pressed(kPadA) || PressedByKey(kPadStart); }
  bool Refuses() const { return Pressed(kPadB) || PressedByKey(kPadBack); }

  PadDirections GetDirections() const;
  // The left stick. The buttons for directions, which are all that a keyboard has, push it to its
  // end.
  Float2 GetPush() const;

 private:
  bool PressedByKey(PadButton button) const { return buttons & kByKeyboard && Pressed(button); }
};
GUEST_SIZE(PadState, 48);

// Whether a stick is pushed far enough along one of its axes to count: 1 or -1, or else 0.
int Pushed(float axis);
// Where a stick points: no further than 1, and nowhere when it is hardly moved.
Float2 GetStickDirection(Float2 stick);

// While a recording is played back and the game isn't paused, these return the recorded pad.
// GetUserPadState always returns the real one.
const PadState* GetPadState(uint32_t user);
const PadState* GetPadStateChecked(uint32_t user);  // the first user's when there is no such user
const PadState* GetActivePadState();
const PadState* GetUserPadState(uint32_t user);
const GamepadRecord* GetRawGamepad(uint32_t user);

// Once a frame for each pad that is plugged in, or for the recorded one.
void UpdatePadState(uint32_t user, const GamepadRecord* gamepad);
void UpdatePlaybackPadState(const GamepadRecord* gamepad);

// The keys that were held with a key, and whether it only repeats because it is held itself.
enum KeyFlag : uint32_t {
  kWithControl = 0x1,
  kWithShift = 0x8,
  kWithAlt = 0x40,
  kRepeated = 0x200
};

// A key that was pressed or released.
struct KeystrokeEntry {
  Be<uint32_t> key, flags;
};
GUEST_SIZE(KeystrokeEntry, 8);

// Forgets the keys of the last frame. May be called several times in one.
void BeginKeystrokeFrame();
void AddKeyDown(uint32_t key, uint32_t flags);
void AddKeyUp(uint32_t key, uint32_t flags);
const Vector<KeystrokeEntry>* GetKeyDownList();

// The pad of the second player; 254 when there is none.
inline constexpr uint32_t kNoPad = 254;
uint32_t GetInputFocusPad();
void SetInputFocusPad(uint32_t pad);
void ClearInputFocusPad();

}  // namespace tavrin
