#include <deque>
#include <sstream>

#include "tests/title/maker/file.h"
#include "tests/title/maker/instruments.h"

namespace tests {
namespace {

// Notes with blanks between them; each begins `delay` seconds after the one before.
struct Sound {
  const char* name;
  const Voice& voice;
  const char* notes;
  double loudness;
  double delay = 0.06;
  bool brush = false;
  double lifetime = 3;      // seconds, and then it is cut off; -1 for as long as the game wants it
  bool switchable = false;  // the player can turn it off
};

std::string MakeSound(const Sound& sound) {
  Samples samples;
  std::istringstream notes(sound.notes);
  double start = 0;
  for (std::string note; notes >> note; start += sound.delay)
    AddNote(&samples, start, sound.voice, note, sound.loudness);
  if (sound.brush) AddBrush(&samples, 0, sound.loudness);
  return MakeWaveFile(samples);
}

// All are in D major without G and C sharp, so they go with any chord of the music.
const Sound kSounds[] = {
    {"start", kGlass, "D5 A5 D6 F#6", 0.12, 0.08},
    {"cursor", kWood, "D5", 0.05, 0, false, 3, true},
    {"menu", kWood, "E5", 0.06, 0, false, 3, true},
    {"choose", kGlass, "D5 A5", 0.07},
    {"back", kWood, "A4 E4", 0.07},
    {"swap", kWood, "A4 B4", 0.08},
    {"refused", kWood, "D4", 0.08},
    {"land", kWood, "D3", 0.07},
    {"log", kBass, "D2", 0.2, 0, true},
    {"three", kGlass, "D5 F#5 A5", 0.12},
    {"four", kGlass, "D5 F#5 A5 D6", 0.13},
    {"full_house", kGlass, "D5 F#5 A5 B5 D6", 0.12},
    {"flush", kGlass, "A4 D5 E5 A5 D6", 0.13},
    {"straight", kGlass, "D5 E5 F#5 A5 B5", 0.14},
    {"straight_flush", kGlass, "D5 E5 F#5 A5 B5 D6 E6 F#6", 0.15},
    {"chain_2", kHarp, "A5 D6", 0.1, 0.08},
    {"chain_3", kHarp, "A5 D6 F#6", 0.105, 0.08},
    {"chain_4", kHarp, "A5 D6 F#6 A6", 0.11, 0.08},
    {"chain_5", kHarp, "A5 D6 F#6 A6 B6", 0.115, 0.08},
    {"chain_6", kHarp, "A5 D6 F#6 A6 B6 D7", 0.12, 0.08},
    {"goal_start", kGlass, "A5 D6", 0.07},
    {"goal_tick", kWood, "E5", 0.08, 0, false, -1},
    {"goal_met", kGlass, "D5 A5 D6 F#6", 0.14},
    {"crush", kWood, "A3", 0.1, 0, true},
    {"crush_end", kWood, "D4 A3", 0.1},
    {"stack_high", kBass, "D3 D3", 0.2, 0.2, false, -1},
    {"level", kGlass, "D5 E5", 0.07},
    // An English lesson goes on when this is over, so it gives time to read.
    {"lesson_end", kGlass, "D5 A5 F#5 D5 E5 A5 B5 A5 D6 B5 A5 F#5 E5 F#5 A5 D5", 0.05, 0.5, false,
     9.5},
    {"results", kGlass, "D5 F#5 A5 D6 A5 D6", 0.1, 0.14},
    {"game_over", kWood, "B4 A4 F#4 E4 D4", 0.16, 0.18},
};

// Each has a definition, by which the game's effects play it.
const std::deque<TitleFile> kFiles = [] {
  std::deque<TitleFile> files;
  for (const Sound& sound : kSounds) {
    const std::string name = sound.name;
    files.emplace_back("data/sounds/" + name + ".wav", [&sound] { return MakeSound(sound); });
    files.emplace_back("data/emitters/" + name + ".def", [&sound, name] {
      return "lifetime = " + std::to_string(sound.lifetime) + '\n' +
             (sound.switchable ? "switchable = yes\n" : "") +
             "waves = { 0 = { wave_file = \"data\\sounds\\" + name + ".wav\" } }\n";
    });
  }
  return files;
}();

}  // namespace
}  // namespace tests
