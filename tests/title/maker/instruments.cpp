#include "tests/title/maker/instruments.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <map>
#include <random>

namespace tests {
namespace {

constexpr double kRate = 48'000;
constexpr double kAttack = 0.003, kSilent = 7;  // seconds; half-lives until nothing is heard

// Adds the samples that a function returns, for this many seconds.
template <class Next>
void Mix(Samples* sound, double start, double seconds, Next next) {
  const auto first = static_cast<size_t>(start * kRate);
  const auto count = static_cast<size_t>(seconds * kRate);
  sound->resize(std::max(sound->size(), first + count));
  for (size_t i = 0; i < count; ++i)
    (*sound)[first + i] += static_cast<float>(next(static_cast<double>(i) / kRate));
}

// A tone that fades by itself: each sample is the one before, turned a little and made smaller.
class Tone {
 public:
  Tone(double frequency, double loudness, double half_life = 1e9)
      : now_(loudness),
        step_(std::polar(std::exp2(-1 / (half_life * kRate)), 2 * M_PI * frequency / kRate)) {}
  double Next() {
    const double value = now_.imag();
    now_ *= step_;
    return value;
  }

 private:
  std::complex<double> now_;
  const std::complex<double> step_;
};

}  // namespace

const Voice kWood{{1, 1, 0.07}, {4, 0.3, 0.02}};
const Voice kGlass{{1, 1, 0.25}, {2.76, 0.3, 0.08}, {5.4, 0.1, 0.03}};
const Voice kHarp{{1, 1, 0.2}, {2, 0.4, 0.1}, {3, 0.15, 0.05}};
const Voice kBass{{1, 1, 0.3}, {2, 0.25, 0.15}, {3, 0.1, 0.08}};

double Frequency(const std::string& note) {
  static const std::map<std::string, int> kSemitones{{"C#", -8}, {"D", -7}, {"E", -5}, {"F#", -3},
                                                     {"G", -2},  {"A", 0},  {"B", 2}};
  const int octave = note.back() - '0';
  return 440 * std::exp2(octave - 4 + kSemitones.at(note.substr(0, note.size() - 1)) / 12.0);
}

void AddNote(Samples* sound, double start, const Voice& voice, const std::string& note,
             double loudness) {
  for (const Partial& partial : voice) {
    Tone tone(Frequency(note) * partial.factor, loudness * partial.loudness, partial.half_life);
    Mix(sound, start, partial.half_life * kSilent,
        [&](double time) { return std::min(1.0, time / kAttack) * tone.Next(); });
  }
}

void AddBrush(Samples* sound, double start, double loudness) {
  std::minstd_rand random;
  double last = 0;
  Mix(sound, start, 0.3, [&](double time) {
    const double noise = static_cast<double>(random()) / std::minstd_rand::max();
    const double difference = noise - last;
    last = noise;
    return loudness * std::min(1.0, time / kAttack) * difference * std::exp2(-time / 0.03);
  });
}

void AddReed(Samples* sound, double start, double length, const std::string& note,
             double loudness) {
  constexpr double kRise = 0.4, kFall = 0.8, kBeating = 0.002;
  std::vector<Tone> tones;
  for (const double tuning : {1 - kBeating, 1 + kBeating})
    for (int n = 1; n <= 4; ++n)
      tones.emplace_back(Frequency(note) * n * tuning, loudness / 2 / (n * n));
  Mix(sound, start, length + kFall, [&](double time) {
    double sum = 0;
    for (Tone& tone : tones) sum += tone.Next();
    return sum * std::clamp(std::min(time / kRise, (length + kFall - time) / kFall), 0.0, 1.0);
  });
}

}  // namespace tests
