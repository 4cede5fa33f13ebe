#pragma once

#include <string_view>

#include "game/engine/game_file.h"

namespace tavrin {

// Channels, rate and size of plain samples.
struct WaveFormat {
  static constexpr uint16_t kPcm = 1;

  Be<uint16_t> tag;
  Be<uint16_t> channels;
  Be<uint32_t> rate;  // of samples, a second
  Be<uint32_t> bytes_per_second;
  Be<uint16_t> block_size;
  Be<uint16_t> bits;  // +14: of a sample
  Be<uint16_t> extension_size, valid_bits;
  Be<uint32_t> channel_mask;
  Be<uint32_t> subformat_1;
  Be<uint16_t> subformat_2, subformat_3;
  Be<uint8_t> subformat_4[8];
};
GUEST_SIZE(WaveFormat, 40);

// Streams of compressed samples, which play together.
struct XmaFormat {
  static constexpr uint16_t kXma = 0x165;
  static constexpr uint32_t kStreams = 6;

  struct Stream {
    Be<uint32_t> bytes_per_second, rate;
    Be<uint32_t> loop_start, loop_end;  // +8: in bits
    Be<uint8_t> loop_quarters;          // +16: of the frames there, the last one's in the high bits
    Be<uint8_t> channels;
    Be<uint16_t> channel_mask;
  };

  Be<uint16_t> tag, bits, options, largest_skip;
  Be<uint16_t> stream_count;  // +8: never more than there are here
  Be<uint8_t> loop_count, version;
  Stream streams[kStreams];  // +12
};
GUEST_SIZE(XmaFormat, 132);

// An open wave file. Nothing in it is trusted: what lies behind its end counts as missing.
class WaveFileReader {
 public:
  enum class Kind { kPcm, kXma };

  // False when it isn't a complete wave file of this kind; the log says why.
  bool Open(const char* path, Kind kind);

  WaveFormat ReadWaveFormat();
  XmaFormat ReadXmaFormat();
  uint32_t sample_size() const { return samples_.size; }  // of all, in bytes
  // Returns how many bytes it has read.
  uint32_t ReadSamples(void* to);

 private:
  struct Chunk {
    uint32_t offset, size;
  };

  bool FindChunk(std::string_view name, uint32_t from, Chunk* chunk);
  uint32_t Read(uint32_t offset, void* to, uint32_t size);

  GameFile file_;
  uint32_t file_size_ = 0;
  Chunk format_{}, samples_{};
};

}  // namespace tavrin
