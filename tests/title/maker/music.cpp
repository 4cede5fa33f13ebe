#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <map>
#include <sstream>

#include "tests/title/maker/file.h"
#include "tests/title/maker/instruments.h"

// The music: a loop for each season, and one for the menus. Each has four phrases: a question, its
// answer, something else, and the way home. The second time, the question is only accompanied, and
// a harp answers. By then, the next season is near.
namespace tests {
namespace {

// Four bars: the chord of each, and the tune in quavers.
struct Phrase {
  const char *chords, *tune;
};
constexpr Phrase kSpring[] = {
    {"D Bm7 G A",
     "F#5 - E5 D5 - A4 D5 -   F#5 - E5 D5 - - B4 -    "
     "B4 - D5 G5 - F#5 D5 -   E5 - - - - A4 B4 D5"},
    {"D G A D",
     "F#5 - E5 D5 - A4 D5 -   G5 - F#5 E5 - D5 B4 -   "
     "C#5 - D5 E5 - C#5 A4 -  D5 - - - - - - -"},
    {"Bm7 G Em7 A",
     "B5 - - A5 - - F#5 -     G5 - - F#5 - - D5 -     "
     "E5 - - F#5 - - G5 -     A5 - - - E5 - C#5 -"},
    {"D G A D",
     "F#5 - E5 D5 - A4 D5 -   B5 - A5 G5 - F#5 D5 -   "
     "E5 - F#5 E5 - C#5 A4 -  D5 - - - - - - -"},
};
constexpr Phrase kSummer[] = {
    {"Bm7 G D A",
     "F#5 - - - D5 - E5 -     D5 - - B4 - - - -       "
     "A4 - D5 - F#5 - A5 -    E5 - - - - - - -"},
    {"Bm7 G A D",
     "F#5 - - - D5 - E5 -     G5 - - F#5 - - D5 -     "
     "E5 - - C#5 - - E5 -     D5 - - - - - - -"},
    {"G A D/F# Bm7",
     "B5 - - A5 - - G5 -      A5 - - E5 - - - -       "
     "A5 - - F#5 - - E5 -     D5 - - F#5 - - - -"},
    {"G D Em7 A",
     "B4 - D5 - G5 - F#5 -    F#5 - - - A4 - - -      "
     "G5 - - F#5 - - E5 -     E5 - - - C#5 - - -"},
};
constexpr Phrase kAutumn[] = {
    {"Em7 G D A",
     "E5 - E5 G5 - E5 D5 -    B4 - D5 E5 - D5 B4 -    "
     "A4 - D5 F#5 - E5 D5 -   E5 - - C#5 - - - -"},
    {"Em7 G A Em7",
     "E5 - E5 G5 - E5 D5 -    B4 - D5 G5 - F#5 D5 -   "
     "E5 - C#5 E5 - F#5 G5 -  E5 - - - - - - -"},
    {"Bm7 G Bm7 A",
     "F#5 - - F#5 - E5 D5 -   G5 - - D5 - - B4 -      "
     "F#5 - - F#5 - G5 A5 -   E5 - - - C#5 - A4 -"},
    {"Em7 G Bm7 Em7",
     "E5 - E5 G5 - E5 D5 -    B5 - A5 G5 - E5 D5 -    "
     "F#5 - D5 F#5 - E5 D5 -  E5 - - - - B4 D5 -"},
};
constexpr Phrase kWinter[] = {
    {"D A Bm7 D/F#", "A5 - - - F#5 -   E5 - - - A4 -    D5 - - - F#5 -   A4 - - - - -"},
    {"G D Em7 A", "B4 - - - D5 -    A5 - - - F#5 -   G5 - F#5 - E5 -  E5 - - - - -"},
    {"D A Bm7 D/F#", "F#5 - A5 - D6 -  C#6 - - - A5 -   B5 - - - F#5 -   A5 - - - - -"},
    {"G Em7 A D", "G5 - - - B5 -    G5 - - - E5 -    C#5 - E5 - C#5 - D5 - - - - -"},
};

struct Loop {
  const char* name;
  int quavers;  // of a bar
  double beats_a_minute;
  const Voice& voice;
  double tune, steps, bass, reed, brush;  // how loud each is; 0 where it rests
  const char* walk;  // the same in each bar: the bass (0), and steps through the chord
  const Phrase (&phrases)[4];
};
const Loop kLoops[] = {
    {"spring", 8, 96, kWood, 0.095, 0.042, 0.13, 0.028, 0.05, "0 2 3 1 0 2 3 2", kSpring},
    {"summer", 8, 80, kGlass, 0.085, 0.04, 0.14, 0.036, 0, "0 - 1 2 3 - 2 -", kSummer},
    {"autumn", 8, 100, kWood, 0.095, 0.04, 0.13, 0.026, 0.05, "0 3 0 2 0 3 0 1", kAutumn},
    {"winter", 6, 80, kGlass, 0.08, 0.036, 0.12, 0.038, 0, "0 - 2 - 3 -", kWinter},
    {"menu", 8, 80, kGlass, 0.085, 0.04, 0, 0.036, 0, "0 - 1 2 3 - 2 -", kSummer},
};

// Its bass, and three notes above.
const std::map<std::string, std::array<const char*, 4>> kChords{
    {"D", {"D2", "A3", "D4", "F#4"}},     {"Em7", {"E2", "B3", "D4", "G4"}},
    {"D/F#", {"F#2", "A3", "D4", "F#4"}}, {"G", {"G2", "B3", "D4", "G4"}},
    {"A", {"A2", "A3", "C#4", "E4"}},     {"Bm7", {"B2", "A3", "D4", "F#4"}}};

constexpr double kRate = 48'000;

// What still rings at the end of a loop is heard at its beginning.
void GoRound(Samples* samples, size_t length) {
  for (size_t i = length; i < samples->size(); ++i) (*samples)[i % length] += (*samples)[i];
  samples->resize(length);
}

// Both sides in turn. What is played on one is heard again on the other, more softly each time.
Samples MixSides(const Samples& middle, const Samples& left, const Samples& right, size_t delay) {
  const size_t length = middle.size();
  Samples mix(2 * length);
  for (size_t side = 0; side < 2; ++side) {
    for (size_t i = 0; i < length; ++i) mix[2 * i + side] += middle[i];
    for (size_t echo = 0; echo < 4; ++echo) {
      const auto loudness = static_cast<float>(std::pow(0.3, echo));
      const Samples &near = (side + echo) % 2 ? right : left,
                    &far = (side + echo) % 2 ? left : right;
      for (size_t i = 0; i < length; ++i)
        mix[2 * ((i + echo * delay) % length) + side] += loudness * (near[i] + 0.5f * far[i]);
    }
  }
  return mix;
}

// Begins the loop a moment before its first beat, where both sides are almost still. It would click
// otherwise.
void BeginSoftly(Samples* sides) {
  constexpr auto kMoment = static_cast<size_t>(0.05 * kRate);
  const auto loudness = [&](size_t back) {
    const auto at = sides->end() - static_cast<ptrdiff_t>(back);
    return std::abs(at[0]) + std::abs(at[1]);
  };
  size_t best = 2;
  for (size_t back = 4; back <= kMoment; back += 2)
    if (loudness(back) < loudness(best)) best = back;
  std::rotate(sides->begin(), sides->end() - static_cast<ptrdiff_t>(best), sides->end());
}

std::string MakeLoop(const Loop& loop) {
  const double quaver = 30 / loop.beats_a_minute, bar = loop.quavers * quaver;
  Samples ground, steps, tune;
  const auto add_tune = [&](double start, const Phrase& phrase, const Voice& voice) {
    std::istringstream notes(phrase.tune);
    std::string name;
    for (int i = 0; notes >> name; ++i)
      if (name != "-")
        AddNote(&tune, start + i * quaver, voice, name, loop.tune * (i % 2 ? 0.8 : 1));
  };
  double start = 0;
  for (const Phrase& phrase : loop.phrases) {
    const bool floats = &phrase == &loop.phrases[2];  // without bass and brush
    add_tune(start, phrase, loop.voice);
    std::istringstream chords(phrase.chords);
    for (std::string name; chords >> name; start += bar) {
      const auto& chord = kChords.at(name);
      std::istringstream walk(loop.walk);
      for (int i = 0; walk >> name; ++i) {
        const double now = start + i * quaver;
        if (name != "0" && name != "-")
          AddNote(&steps, now, kHarp, chord[name[0] - '0'], loop.steps);
        if (floats) continue;
        if (name == "0") AddNote(&ground, now, kBass, chord[0], loop.bass * (i ? 0.6 : 1));
        if (i % 4 == 2) AddBrush(&ground, now, loop.brush);
      }
      for (int i = 1; i < 4; ++i) AddReed(&ground, start, bar, chord[i], loop.reed);
    }
  }
  for (int i = 1; i < 4; ++i)
    add_tune(start * (1 + i / 4.0), loop.phrases[i], i == 1 ? kHarp : loop.voice);

  const auto length = static_cast<size_t>(std::lround(start * kRate));
  for (Samples* samples : {&ground, &steps}) {
    GoRound(samples, length);
    samples->resize(2 * length);
    std::copy_n(samples->begin(), length, samples->begin() + static_cast<ptrdiff_t>(length));
  }
  GoRound(&tune, 2 * length);
  const Samples mix = MixSides(ground, tune, steps, std::lround(3 * quaver * kRate));
  // Every other sample is enough. The brush is too high for that, and would rasp if it were not
  // softened first.
  Samples kept;
  const size_t size = mix.size();
  for (size_t i = 0; i < size; i += 4)
    for (const size_t at : {i, i + 1})
      kept.push_back((mix[(at + size - 2) % size] + 2 * mix[at] + mix[at + 2]) / 4);
  BeginSoftly(&kept);
  return MakeWaveFile(kept, 2, kRate / 2);
}

const std::deque<TitleFile> kFiles = [] {
  std::deque<TitleFile> files;
  for (const Loop& loop : kLoops) {
    const std::string name = loop.name;
    files.emplace_back("data/sounds/music/" + name + ".wav", [&loop] { return MakeLoop(loop); });
    files.emplace_back("data/cues/" + name + ".cue", [name] {
      return "// Repeated without end.\nwaves = {\n  0 = { file = \"data\\sounds\\music\\" + name +
             ".wav\" loops = 255 }\n}\n";
    });
  }
  return files;
}();

}  // namespace
}  // namespace tests
