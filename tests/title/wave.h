#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// Sounds, as the title's files keep them.
namespace tests {

// One channel of 48,000 samples a second, from -1 to 1.
using Samples = std::vector<float>;

Samples MakeTone(double frequency, double seconds, double loudness = 0.5);

// The samples of several channels take turns.
std::string MakeWaveFile(const Samples& samples, uint32_t channels = 1, uint32_t rate = 48'000);

inline constexpr size_t kXmaPacket = 2048;
// One channel or two of the same length. Tells, if wanted, at which bit each frame of 512 samples
// begins.
std::string EncodeXma(const std::vector<Samples>& channels, std::vector<size_t>* frames = nullptr);

}  // namespace tests
