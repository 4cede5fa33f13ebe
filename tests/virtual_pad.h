#pragma once

#include <SDL2/SDL.h>

#include "runtime/input/input_system.h"

namespace tests {

// A controller that the test plugs in and plays.
class VirtualPad {
 public:
  VirtualPad() {
    SDL_VirtualJoystickDesc description{};
    description.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    description.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
    description.naxes = SDL_CONTROLLER_AXIS_MAX;
    description.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
    description.userdata = this;
    description.Rumble = [](void* pad, uint16_t left, uint16_t right) {
      static_cast<VirtualPad*>(pad)->motors = {left, right};
      return 0;
    };
    const int index = SDL_JoystickAttachVirtualEx(&description);
    joystick_ = SDL_JoystickOpen(index);
  }
  ~VirtualPad() {
    const SDL_JoystickID id = SDL_JoystickInstanceID(joystick_);
    SDL_JoystickClose(joystick_);
    for (int i = 0; i < SDL_NumJoysticks(); ++i) {
      if (SDL_JoystickGetDeviceInstanceID(i) == id) SDL_JoystickDetachVirtual(i);
    }
  }

  void Press(SDL_GameControllerButton button, bool down = true) {
    SDL_JoystickSetVirtualButton(joystick_, button, down);
  }
  void Move(SDL_GameControllerAxis axis, int16_t value) {
    SDL_JoystickSetVirtualAxis(joystick_, axis, value);
  }

  kiv::input::Motors motors;

 private:
  SDL_Joystick* joystick_;
};

}  // namespace tests
