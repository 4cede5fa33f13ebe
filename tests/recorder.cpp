#include "tests/recorder.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

namespace tests {

using kiv::audio::Frame;

Recording Recorder::Record(double seconds) {
  Recording recording(static_cast<size_t>(std::lround(seconds * kiv::audio::kRate)));
  system.mixer().Mix(recording);
  return recording;
}

Loudness MeasureTone(const Recording& recording, double frequency) {
  std::complex<double> left, right;
  for (size_t i = 0; i < recording.size(); ++i) {
    const double turns = frequency * static_cast<double>(i) / kiv::audio::kRate;
    const auto wave = std::polar(1.0, 2 * std::numbers::pi * turns);
    left += wave * double{recording[i].left};
    right += wave * double{recording[i].right};
  }
  const auto measure = [&](std::complex<double> sum) {
    return static_cast<float>(std::abs(sum) * 2 / static_cast<double>(recording.size()));
  };
  return {measure(left), measure(right)};
}

Loudness MeasureAll(const Recording& recording) {
  const auto measure = [&](float Frame::*side) {
    double sum = 0;
    for (const Frame& frame : recording) sum += frame.*side * frame.*side;
    return static_cast<float>(std::sqrt(sum * 2 / static_cast<double>(recording.size())));
  };
  return {measure(&Frame::left), measure(&Frame::right)};
}

float GreatestStep(const Recording& recording) {
  float step = 0;
  for (size_t i = 1; i < recording.size(); ++i)
    step = std::max(step, std::abs(recording[i].left - recording[i - 1].left));
  return step;
}

}  // namespace tests
