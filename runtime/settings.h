#pragma once

#include "runtime/flags.h"

// What the player sets for display and input. Changes take effect at once unless noted.
namespace kiv::settings {

extern cvar::Flag<bool> fullscreen;           // at start; see ui::Window::SetFullscreen
extern cvar::Flag<int> window_width;          // at start
extern cvar::Flag<int> window_height;         // at start
extern cvar::Flag<int> resolution_scale;      // at start: 1 to 3 times 1280 x 720
extern cvar::Flag<bool> vsync;                // a picture waits for the monitor
extern cvar::Flag<bool> present_letterbox;    // bars in place of stretching
extern cvar::Flag<int> anisotropic_override;  // -1 as the game asks, 0 off, n 2^(n-1) samples
extern cvar::Flag<bool> mnk_mode;             // the keyboard is controller 1

// Saves the values of all flags in the player's configuration file. Returns whether that worked.
bool Save();

}  // namespace kiv::settings
