#pragma once

#include <vector>

#include "runtime/audio/audio_system.h"

namespace tests {

using Recording = std::vector<kiv::audio::Frame>;

// The program's sound for one test, which hears it at once instead of waiting for a device.
struct Recorder {
  Recording Record(double seconds);

  kiv::audio::AudioSystem system;
};

struct Loudness {
  float left, right;  // 1 for the loudest tone there is
};
// How much of one frequency there is, and of everything together.
Loudness MeasureTone(const Recording& recording, double frequency);
Loudness MeasureAll(const Recording& recording);

// The greatest step from one frame to the next: a click is a large one.
float GreatestStep(const Recording& recording);

}  // namespace tests
