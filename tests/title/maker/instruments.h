#pragma once

#include <string>
#include <vector>

#include "tests/title/wave.h"

// The instruments for the sample title's sounds and music. Seconds throughout; a loudness of 1 is
// full scale.
namespace tests {

// A voice is a few tones that fade, each with its half-life.
struct Partial {
  double factor, loudness, half_life;
};
using Voice = std::vector<Partial>;
extern const Voice kWood, kGlass, kHarp, kBass;

// The frequency of a note such as F#4.
double Frequency(const std::string& note);

void AddNote(Samples* sound, double start, const Voice& voice, const std::string& note,
             double loudness);
void AddBrush(Samples* sound, double start, double loudness);
// A note that swells and fades again.
void AddReed(Samples* sound, double start, double length, const std::string& note, double loudness);

}  // namespace tests
