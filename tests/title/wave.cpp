#include "tests/title/wave.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace tests {
namespace {

std::string LittleEndian(uint32_t value, int bytes) {
  std::string text;
  for (; bytes--; value >>= 8) text += static_cast<char>(value);
  return text;
}

std::string MakeChunk(const char* name, const std::string& data) {
  return name + LittleEndian(data.size(), 4) + data;
}

class BitWriter {
 public:
  void Put(uint32_t value, int count) {
    for (; count--; ++size_) {
      if (size_ % 8 == 0) bytes_ += '\0';
      if (value >> count & 1) bytes_.back() |= static_cast<char>(0x80 >> size_ % 8);
    }
  }
  void Put(const BitWriter& bits) {
    for (size_t i = 0; i < bits.size_; ++i) Put(bits.bytes_[i / 8] >> (7 - i % 8) & 1, 1);
  }
  size_t size() const { return size_; }
  const std::string& bytes() const { return bytes_; }

 private:
  std::string bytes_;
  size_t size_ = 0;
};

constexpr int kFrame = 512;

// The loudness of each frequency around a place between two frames.
std::vector<int> Transform(const float* window) {
  constexpr int kCircle = kFrame * 8;
  static const std::vector<double> cosine = [] {
    std::vector<double> table;
    for (int i = 0; i < kCircle; ++i) table.push_back(std::cos(2 * std::numbers::pi * i / kCircle));
    return table;
  }();
  constexpr double kUnits = -10.37;  // the decoder's unit at this step of loudness
  std::vector<int> levels;
  for (int k = 0; k < kFrame; ++k) {
    double sum = 0;
    for (int n = 0; n < 2 * kFrame; ++n) {
      const double slope = cosine[(kCircle * 3 / 4 + 2 * n + 1) % kCircle];
      sum += slope * window[n] * cosine[(2 * n + 1 + kFrame) * (2 * k + 1) % kCircle];
    }
    levels.push_back(static_cast<int>(std::lround(kUnits * sum)));
  }
  return levels;
}

void PutLevels(BitWriter& bits, const std::vector<int>& levels) {
  bits.Put(0, 1);
  int zeros = 0;
  for (const int level : levels) {
    if (!level) {
      ++zeros;
      continue;
    }
    bits.Put(0b01001010, 8);  // a level that is written out
    const int size = std::abs(level);
    size < 256 ? bits.Put(size, 1 + 8) : bits.Put(0b10 << 16 | size, 2 + 16);
    if (zeros == 0)
      bits.Put(0, 1);
    else if (zeros <= 4)
      bits.Put(0b10 << 2 | (zeros - 1), 2 + 2);
    else
      bits.Put(0b110 << 9 | (zeros - 4), 3 + 9);
    bits.Put(level > 0, 1);
    zeros = 0;
  }
  if (zeros) bits.Put(0b0101011, 7);  // no more levels
}

// One frame without its length and last bit. It uses the plainest means of the format: one piece of
// full length, channels by themselves, equal weights for all bands, and every level written out.
BitWriter EncodeFrame(const std::vector<std::vector<int>>& channels) {
  constexpr int kBands = 23, kStep = -20;
  const bool stereo = channels.size() == 2;
  BitWriter bits;
  bits.Put(0b10, 2);  // one piece
  if (stereo) bits.Put(0, 1);
  bits.Put(0, 8 + 1 + 2);
  if (stereo) bits.Put(0b010, 3);                               // channels by themselves
  for (size_t i = 0; i < channels.size(); ++i) bits.Put(1, 1);  // they aren't silent
  bits.Put(1, 1);
  for (size_t i = 0; i < channels.size(); ++i) bits.Put(0, 8);  // no groups of four levels
  bits.Put(kStep & 63, 6);
  if (stereo) bits.Put(0, 3 + 2);
  for (size_t i = 0; i < channels.size(); ++i) bits.Put((1 << kBands) - 1, 2 + kBands);
  for (const auto& levels : channels) PutLevels(bits, levels);
  bits.Put(1, 1);
  return bits;
}

}  // namespace

Samples MakeTone(double frequency, double seconds, double loudness) {
  Samples samples;
  for (int i = 0; i < seconds * 48'000; ++i)
    samples.push_back(
        static_cast<float>(loudness * std::sin(2 * std::numbers::pi * frequency * i / 48'000)));
  return samples;
}

std::string MakeWaveFile(const Samples& samples, uint32_t channels, uint32_t rate) {
  std::string data;
  for (const float sample : samples)
    data += LittleEndian(static_cast<uint32_t>(std::lround(sample * 32767)), 2);
  const std::string format = LittleEndian(1, 2) + LittleEndian(channels, 2) +
                             LittleEndian(rate, 4) + LittleEndian(2 * rate * channels, 4) +
                             LittleEndian(2 * channels, 2) + LittleEndian(16, 2);
  return MakeChunk("RIFF", "WAVE" + MakeChunk("fmt ", format) + MakeChunk("data", data));
}

std::string EncodeXma(const std::vector<Samples>& channels, std::vector<size_t>* frames) {
  constexpr size_t kHeader = 32, kRoom = kXmaPacket * 8 - kHeader;  // bits of a packet
  constexpr int kLength = 15;
  const size_t count = channels[0].size() / kFrame + 1;
  std::vector<Samples> padded;
  for (const Samples& samples : channels) {
    padded.emplace_back(kFrame);
    padded.back().insert(padded.back().end(), samples.begin(), samples.end());
    padded.back().resize((count + 1) * kFrame);
  }

  BitWriter bits;
  std::vector<size_t> starts;
  for (size_t i = 0; i < count; ++i) {
    std::vector<std::vector<int>> levels;
    for (const Samples& samples : padded) levels.push_back(Transform(&samples[i * kFrame]));
    const BitWriter frame = EncodeFrame(levels);
    const size_t size = kLength + frame.size() + 1;
    starts.push_back(bits.size());
    bits.Put(size, kLength);
    bits.Put(frame);
    const bool another_in_packet = i + 1 < count && bits.size() % kRoom != kRoom - 1;
    bits.Put(another_in_packet, 1);
  }

  std::string data;
  for (size_t packet = 0; packet * kRoom < bits.size(); ++packet) {
    const auto first = std::ranges::lower_bound(starts, packet * kRoom);
    const size_t offset = first == starts.end() ? kRoom : *first - packet * kRoom;
    BitWriter header;
    header.Put(0, 6);
    header.Put(offset, 15);
    header.Put(0, 3 + 8);
    data += header.bytes() + bits.bytes().substr(packet * kRoom / 8, kRoom / 8);
  }
  data.resize((data.size() + kXmaPacket - 1) / kXmaPacket * kXmaPacket);
  if (frames) {
    for (const size_t start : starts) frames->push_back(start + kHeader * (start / kRoom + 1));
  }
  return data;
}

}  // namespace tests
