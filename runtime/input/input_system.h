#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>

union SDL_Event;
struct _SDL_GameController;

namespace kiv::input {

// A controller as the console reports it: no dead zones, up and right are positive.
struct PadState {
  uint16_t buttons = 0;
  uint8_t left_trigger = 0, right_trigger = 0;
  int16_t left_x = 0, left_y = 0, right_x = 0, right_y = 0;

  bool operator==(const PadState&) const = default;
};

enum PadButton : uint16_t {
  kUp = 0x0001,
  kDown = 0x0002,
  kLeft = 0x0004,
  kRight = 0x0008,
  kStart = 0x0010,
  kBack = 0x0020,
  kLeftStick = 0x0040,
  kRightStick = 0x0080,
  kLeftShoulder = 0x0100,
  kRightShoulder = 0x0200,
  kGuide = 0x0400,
  kA = 0x1000,
  kB = 0x2000,
  kX = 0x4000,
  kY = 0x8000,
};

// Four controllers. While the setting mnk_mode is on, the keyboard plays as the first one, together
// with a real one if there is any.
class InputSystem {
 public:
  static constexpr int kPads = 4;

  InputSystem();
  ~InputSystem();

  // While the callback answers false, controllers rest. It is called on the threads that read them.
  void SetActiveCallback(std::function<bool()> callback);

  // Takes an event of the window, on its thread.
  void OnEvent(const SDL_Event& event);

  // For any thread. False when there is no such controller.
  bool GetState(int pad, PadState& state);

 private:
  struct Pad {
    _SDL_GameController* device = nullptr;
    PadState state;
  };

  void Connect(int device_index);
  void Disconnect(int device);

  std::mutex mutex_;
  std::shared_ptr<const std::function<bool()>> active_;
  std::bitset<512> keys_;  // by SDL scan code
  std::array<Pad, kPads> pads_;
};

std::unique_ptr<InputSystem> CreateDefaultInputSystem();

}  // namespace kiv::input
