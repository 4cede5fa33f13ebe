#include "runtime/audio/xma.h"

namespace kiv::audio {
namespace {

uint32_t ReadBits(std::span<const uint8_t> data, size_t bit, int count) {
  uint32_t value = 0;
  for (; count; ++bit, --count) value = value << 1 | (data[bit / 8] >> (7 - bit % 8) & 1);
  return value;
}

}  // namespace

size_t CountXmaFrames(std::span<const uint8_t> data, size_t bit) {
  constexpr size_t kPacketBits = kXmaPacket * 8, kHeaderBits = 32;
  constexpr uint32_t kLengthBits = 15;
  size_t frames = 0;
  for (size_t packet = 0; packet + kPacketBits <= data.size() * 8;) {
    const size_t end = packet + kPacketBits;
    const uint32_t header = ReadBits(data, packet, kHeaderBits);
    size_t frame = packet + kHeaderBits + (header >> 11 & 0x7FFF);
    while (frame < end) {
      if (frame >= bit) return frames;
      ++frames;
      if (frame + kLengthBits > end) break;
      const uint32_t length = ReadBits(data, frame, kLengthBits);
      frame += length;
      // The last bit of a frame tells whether another one begins in this packet.
      if (length <= kLengthBits || frame > end || !ReadBits(data, frame - 1, 1)) break;
    }
    const uint32_t packets_of_other_streams = header & 0xFF;
    packet += kPacketBits * (1 + packets_of_other_streams);
  }
  return frames;
}

}  // namespace kiv::audio
