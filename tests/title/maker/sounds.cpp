#include <cmath>

#include "tests/title/maker/file.h"
#include "tests/title/wave.h"

namespace tests {
namespace {

// A chord that fades away, its tones one after the other.
std::string MakeChord() {
  constexpr double kSeconds = 0.8, kDelay = 0.08, kHalfLife = 0.12;
  Samples chord;
  double start = 0;
  for (const double frequency : {523.25, 659.26, 783.99}) {
    const Samples tone = MakeTone(frequency, kSeconds, 0.25);
    const auto first = static_cast<size_t>(start * 48'000);
    chord.resize(first + tone.size());
    for (size_t i = 0; i < tone.size(); ++i)
      chord[first + i] += tone[i] * static_cast<float>(std::exp2(-double(i) / 48'000 / kHalfLife));
    start += kDelay;
  }
  return MakeWaveFile(chord);
}

TITLE_FILE("data/sounds/start.wav", MakeChord());

}  // namespace
}  // namespace tests
