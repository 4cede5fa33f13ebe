#include "runtime/input/virtual_key.h"

#include <SDL2/SDL_keyboard.h>

namespace kiv::input {
namespace {

// Keys in a row that have numbers in a row.
constexpr struct {
  SDL_Scancode first, last;
  uint16_t number;
} kRows[] = {
    {SDL_SCANCODE_1, SDL_SCANCODE_9, '1'},
    {SDL_SCANCODE_0, SDL_SCANCODE_0, '0'},
    {SDL_SCANCODE_RETURN, SDL_SCANCODE_RETURN, 13},
    {SDL_SCANCODE_ESCAPE, SDL_SCANCODE_ESCAPE, 27},
    {SDL_SCANCODE_BACKSPACE, SDL_SCANCODE_TAB, 8},
    {SDL_SCANCODE_SPACE, SDL_SCANCODE_SPACE, 32},
    {SDL_SCANCODE_F1, SDL_SCANCODE_F12, 112},
    {SDL_SCANCODE_INSERT, SDL_SCANCODE_INSERT, 45},
    {SDL_SCANCODE_HOME, SDL_SCANCODE_HOME, 36},
    {SDL_SCANCODE_PAGEUP, SDL_SCANCODE_PAGEUP, 33},
    {SDL_SCANCODE_DELETE, SDL_SCANCODE_DELETE, 46},
    {SDL_SCANCODE_END, SDL_SCANCODE_END, 35},
    {SDL_SCANCODE_PAGEDOWN, SDL_SCANCODE_PAGEDOWN, 34},
    {SDL_SCANCODE_RIGHT, SDL_SCANCODE_RIGHT, 39},
    {SDL_SCANCODE_LEFT, SDL_SCANCODE_LEFT, 37},
    {SDL_SCANCODE_DOWN, SDL_SCANCODE_DOWN, 40},
    {SDL_SCANCODE_UP, SDL_SCANCODE_UP, 38},
    {SDL_SCANCODE_A, SDL_SCANCODE_Z, 'A'},  // of keyboards without Latin letters
};

}  // namespace

uint16_t FindVirtualKey(const SDL_Keysym& key) {
  // A letter is where the player's keyboard has it.
  if (key.sym >= SDLK_a && key.sym <= SDLK_z) return static_cast<uint16_t>(key.sym - 'a' + 'A');
  for (const auto& [first, last, number] : kRows) {
    if (key.scancode >= first && key.scancode <= last) return number + (key.scancode - first);
  }
  return 0;
}

}  // namespace kiv::input
