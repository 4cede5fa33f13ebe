#pragma once

#include <cstdint>

// What players press, as bits. The console's library and the game use the same names.
namespace kiv::input {

enum PadButton : uint16_t {
  kPadUp = 0x0001,
  kPadDown = 0x0002,
  kPadLeft = 0x0004,
  kPadRight = 0x0008,
  kPadStart = 0x0010,
  kPadBack = 0x0020,
  kPadLeftStick = 0x0040,
  kPadRightStick = 0x0080,
  kPadLeftShoulder = 0x0100,
  kPadRightShoulder = 0x0200,
  kPadGuide = 0x0400,  // never reaches the game
  kPadA = 0x1000,
  kPadB = 0x2000,
  kPadX = 0x4000,
  kPadY = 0x8000,
};

// What happened to a key of the keyboard, and which others were held.
enum KeystrokeFlag : uint16_t {
  kKeyDown = 0x01,
  kKeyUp = 0x02,
  kKeyRepeated = 0x04,
  kKeyWithControl = 0x08,
  kKeyWithShift = 0x10,
  kKeyWithAlt = 0x20,
};

}  // namespace kiv::input
