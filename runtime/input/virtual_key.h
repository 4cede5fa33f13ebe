#pragma once

#include <cstdint>

struct SDL_Keysym;

namespace kiv::input {

// The key's number as the console counts them: letters and digits are their own, 27 is Escape, 37
// to 40 are the arrows. 0 for the signs and the keypad.
uint16_t FindVirtualKey(const SDL_Keysym& key);

}  // namespace kiv::input
