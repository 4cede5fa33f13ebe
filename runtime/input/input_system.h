#pragma once

#include <array>
#include <atomic>
#include <bitset>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>

#include "runtime/input/buttons.h"

union SDL_Event;
struct SDL_KeyboardEvent;
struct _SDL_GameController;

namespace kiv::input {

// A controller as the console reports it: no dead zones, up and right are positive.
struct PadState {
  uint16_t buttons = 0;
  uint8_t left_trigger = 0, right_trigger = 0;
  int16_t left_x = 0, left_y = 0, right_x = 0, right_y = 0;
  bool by_keyboard = false;  // keys press some of it

  bool operator==(const PadState&) const = default;
};

// The strong motor is the left one, and the one for fine vibration the right one.
struct Motors {
  uint16_t left = 0, right = 0;

  bool operator==(const Motors&) const = default;
};

// A key of the keyboard that went down or up.
struct Keystroke {
  uint16_t virtual_key;
  uint16_t flags;  // KeystrokeFlag
  uint8_t usage;   // its number on every USB keyboard
};

// Four controllers. While the setting mnk_mode is on, the keyboard plays as the first one, together
// with a real one if there is any. There is one system at a time; its functions are for any thread
// unless they say otherwise.
class InputSystem {
 public:
  static constexpr int kPads = 4;

  InputSystem();
  ~InputSystem();
  static InputSystem* current() { return current_; }

  // While the callback returns false, nothing is pressed; keys that are held then have to be
  // pressed again. It is called on the threads that read controllers and keys, and on the window's.
  void SetActiveCallback(std::function<bool()> callback);

  // Takes an event of the window, on its thread.
  void OnEvent(const SDL_Event& event);

  // False when there is no such controller. What was pressed since the last call counts as pressed,
  // however short it was. The game must read each controller in every frame, or its motors stop by
  // themselves.
  bool GetState(int pad, PadState& state);
  // Whether anybody has read one since the last call.
  bool WasRead() { return was_read_.exchange(false); }
  void SetMotors(int pad, Motors motors);

  // For two players who have only one controller: it and the keyboard play as the first two then,
  // and whichever was used last is the first.
  void SetKeyboardApart(bool apart);
  // Whether the player uses the keyboard rather than a controller, with the keys it has at first.
  // Directions may have other ones, as pages have no signs for them.
  bool UsesFirstKeys();

  // Takes the oldest keystroke; false when there is none.
  bool TakeKeystroke(Keystroke& keystroke);

 private:
  struct Pad {
    _SDL_GameController* device = nullptr;
    PadState state;
    uint16_t tapped = 0;  // buttons that went down since it was read, and may be up again
    uint16_t told = 0;    // those that were told as down then
    Motors motors;        // as they were set
    Motors running;       // as the device was told, and when
    uint32_t told_at = 0;

    bool IsDevice(int id) const;  // by SDL's number
  };

  // Who plays as a controller: a device, the keyboard, both or none.
  struct Player {
    Pad* pad;
    bool keyboard;
  };
  Player FindPlayer(int number);

  bool IsActive();
  void Connect(int device_index);
  void Disconnect(int device);
  void AddKeystroke(const SDL_KeyboardEvent& event);
  static void Drive(Pad& pad, Motors motors);

  static inline std::atomic<InputSystem*> current_{nullptr};

  std::atomic<bool> was_read_{false};
  std::mutex mutex_;
  std::shared_ptr<const std::function<bool()>> active_;
  std::bitset<512> keys_, tapped_keys_, told_keys_;  // by SDL scan code; the latter two as in Pad
  std::array<Pad, kPads> pads_;
  bool keyboard_used_ = true;  // later than any controller
  bool keyboard_apart_ = false, keyboard_first_ = false;
  std::deque<Keystroke> keystrokes_;
};

std::unique_ptr<InputSystem> CreateDefaultInputSystem();

}  // namespace kiv::input
