#pragma once

#include <span>
#include <string>
#include <string_view>

#include "runtime/flags.h"

// The keyboard as controller 1: the buttons that can have a key, and the keys for them.
namespace tavrin {

struct ControllerKey {
  const char* flag;
  const char* label;
};
inline constexpr ControllerKey kControllerKeyTable[] = {
    {"keybind_dpad_up", "D-pad up"},
    {"keybind_dpad_down", "D-pad down"},
    {"keybind_dpad_left", "D-pad left"},
    {"keybind_dpad_right", "D-pad right"},
    {"keybind_a", "A"},
    {"keybind_b", "B"},
    {"keybind_x", "X"},
    {"keybind_y", "Y"},
    {"keybind_left_shoulder", "Left bumper (LB)"},
    {"keybind_right_shoulder", "Right bumper (RB)"},
    {"keybind_left_trigger", "Left trigger (LT)"},
    {"keybind_right_trigger", "Right trigger (RT)"},
    {"keybind_start", "Start"},
    {"keybind_back", "Back"},
};

// Names of the keys that a button can have.
std::span<const std::string> EnsureKeyNameTable();

using SetFlag = bool(std::string_view name, std::string_view text);
// Gives every button its first key, or none where the game doesn't need it. The caller saves the
// settings.
void ApplyKeyboardDefaults(SetFlag* set = kiv::cvar::SetFlagByName);

// The key of a button, as the player reads it.
std::string GetKeyLabel(const ControllerKey& key);

}  // namespace tavrin
