#pragma once

#include <array>
#include <span>
#include <string>
#include <string_view>

#include "runtime/flags.h"

// The keyboard as controller 1: which buttons the player can give a key, and which keys there are.
namespace tavrin {

struct ControllerKey {
  const char* flag;
  const char* label;
  const char* default_key;
};
inline constexpr ControllerKey kControllerKeyTable[] = {
    {"keybind_dpad_up", "D-pad up", "Up"},
    {"keybind_dpad_down", "D-pad down", "Down"},
    {"keybind_dpad_left", "D-pad left", "Left"},
    {"keybind_dpad_right", "D-pad right", "Right"},
    {"keybind_a", "A", "Z"},
    {"keybind_b", "B", "X"},
    {"keybind_x", "X", "A"},
    {"keybind_y", "Y", "S"},
    {"keybind_left_shoulder", "Left bumper (LB)", "Q"},
    {"keybind_right_shoulder", "Right bumper (RB)", "W"},
    {"keybind_left_trigger", "Left trigger (LT)", "E"},
    {"keybind_right_trigger", "Right trigger (RT)", "R"},
    {"keybind_start", "Start", "Return"},
    {"keybind_back", "Back", "Backspace"},
};

struct NamedKey {
  int scan_code;
  std::string name;
};
// The keys that a button can have.
std::span<const NamedKey> EnsureKeyNameTable();

using SetFlag = void(std::string_view name, std::string_view text);
// Gives every button its first key. The caller saves the settings.
void ApplyKeyboardDefaults(SetFlag* set = kiv::cvar::SetFlagByName);

// The key of a button, as the player reads it.
std::string GetKeyLabel(const ControllerKey& key);

}  // namespace tavrin
