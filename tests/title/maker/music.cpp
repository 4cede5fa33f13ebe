#include <cmath>
#include <deque>
#include <map>
#include <sstream>

#include "tests/title/maker/file.h"
#include "tests/title/maker/instruments.h"

// The music: a loop of eight bars for each season, and one for the menus.
namespace tests {
namespace {

struct Loop {
  const char* name;
  double beats_a_minute;
  const char* chords;  // a bar each
  double reed;         // how loud each voice is; 0 where it rests
  double bass;
  bool bass_on_every_beat;
  const Voice& voice;
  const char* tune;  // eight quavers to a bar
  double tune_loudness;
  double brush;
};
constexpr char kGlassTune[] =
    "F#5 - - A5 - - E5 -  D5 - - - - - - -    F#5 - - D5 - - A4 -  E5 - - - - - - - "
    "F#5 - - A5 - - B5 -  G5 - - D5 - - - -   E5 - - G5 - - F#5 -  E5 - - C#5 - - - -";
const Loop kLoops[] = {
    {"spring", 96, "D Bm7 G A D Bm7 Em7 A", 0.035, 0.11, false, kWood,
     "D5 - F#5 A5 - B4 D5 -  D5 - F#5 - - A4 B4 -  B4 - D5 G5 - F#5 D5 -   E5 - - C#5 - A4 - - "
     "D5 - F#5 A5 - B5 A5 -  F#5 - D5 - - B4 D5 -  E5 - G5 F#5 - E5 D5 -   C#5 - - E5 - - - -",
     0.07, 0.035},
    {"summer", 80, "Bm7 G D A Bm7 G Em7 A", 0.045, 0.12, false, kGlass, kGlassTune, 0.075, 0},
    {"autumn", 100, "Em7 G D A Em7 G Bm7 A", 0.03, 0.12, true, kWood,
     "- B4 - D5 E5 - G5 -    - D5 - B4 G4 - D5 -   - A4 - D5 F#5 - E5 -    C#5 - - E5 - - A4 - "
     "- B4 - E5 G5 - F#5 -   D5 - B4 - D5 - G5 -   - F#5 - D5 B4 - D5 -    E5 - C#5 - A4 - - -",
     0.075, 0.04},
    {"winter", 72, "D G Bm7 A D G Em7 A", 0.055, 0.1, false, kGlass,
     "A5 - - - F#5 - - -     G5 - - - D5 - - -     F#5 - - - B4 - D5 -     E5 - - - - - - - "
     "A5 - - - D5 - F#5 -    B5 - - - G5 - - -     G5 - - E5 - - D5 -      C#5 - - - E5 - - -",
     0.08, 0},
    {"menu", 80, "Bm7 G D A Bm7 G Em7 A", 0.045, 0, false, kGlass, kGlassTune, 0.075, 0},
};

struct Chord {
  const char* root;
  const char* notes[3];
};
const std::map<std::string, Chord> kChords{{"D", {"D2", {"D3", "A3", "F#4"}}},
                                           {"Bm7", {"B2", {"B2", "A3", "D4"}}},
                                           {"G", {"G2", {"G2", "B3", "D4"}}},
                                           {"A", {"A2", {"A2", "E4", "A4"}}},
                                           {"Em7", {"E2", {"E3", "B3", "D4"}}}};

std::string MakeLoop(const Loop& loop) {
  constexpr int kBeats = 4;
  const double beat = 60 / loop.beats_a_minute;
  Samples samples;
  std::istringstream chords(loop.chords);
  int bar = 0;
  for (std::string name; chords >> name; ++bar) {
    const Chord& chord = kChords.at(name);
    const double start = bar * kBeats * beat;
    for (const char* note : chord.notes) AddReed(&samples, start, kBeats * beat, note, loop.reed);
    for (int i = 0; i < kBeats; ++i) {
      if (loop.bass > 0 && (loop.bass_on_every_beat || i % 2 == 0))
        AddNote(&samples, start + i * beat, kBass, chord.root, loop.bass * (i ? 0.6 : 1));
      if (loop.brush > 0 && i % 2) AddBrush(&samples, start + i * beat, loop.brush);
    }
  }
  std::istringstream tune(loop.tune);
  int quaver = 0;
  for (std::string note; tune >> note; ++quaver)
    if (note != "-") AddNote(&samples, quaver * beat / 2, loop.voice, note, loop.tune_loudness);
  // Notes that still ring at the end are heard at the beginning.
  const auto length = static_cast<size_t>(std::lround(bar * kBeats * beat * 48'000));
  for (size_t i = length; i < samples.size(); ++i) samples[i - length] += samples[i];
  samples.resize(length);
  return MakeWaveFile(samples);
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
