#pragma once

#include "game/input/pad_state.h"
#include "tests/clock.h"

namespace tests {

// Frames of the game's screens in which the first pad stays as it is. Nothing is drawn.
void RunFrames(StoppedClock* clock, double seconds, int count,
               const tavrin::GamepadRecord& gamepad);

}  // namespace tests
