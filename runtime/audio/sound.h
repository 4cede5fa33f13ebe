#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace kiv::audio {

inline constexpr int kRate = 48'000;  // frames in a second of all that is mixed

// Sample data as the title keeps it.
struct SoundFormat {
  enum Codec { kPcm16, kPcm8, kXma };  // 16-bit samples are big-endian
  struct Stream {
    uint32_t rate;
    uint32_t channels;
  };

  Codec codec;
  std::vector<Stream> streams;  // PCM has one
};

bool IsPlayable(const SoundFormat& format);

// The part of XMA data that is repeated. It begins and ends in the frames that lie at these bits of
// the data, after this many quarters of the frame. All zero for the whole.
struct XmaLoop {
  uint32_t first_bit = 0, last_bit = 0;
  int first_quarter = 0, last_quarter = 0;
};

// Samples as the mixer plays them, in one channel or two. One thread makes them piece by piece
// while another plays what is there.
class Sound {
 public:
  static constexpr size_t kBlockFrames = 8192;
  struct Block {
    explicit Block(int channels) : samples(new int16_t[kBlockFrames * channels]) {}
    const std::unique_ptr<int16_t[]> samples;
    std::unique_ptr<Block> next;  // there once some of it is ready
  };

  // Copies the data. Data that can't be decoded gives an empty sound, with a line in the log.
  Sound(const SoundFormat& format, std::span<const uint8_t> data, const XmaLoop& loop = {});
  ~Sound();

  // Makes about one more block. False when there is no more.
  bool Decode();

  int channels() const { return channels_; }
  const Block& first() const { return first_; }
  size_t ready() const { return ready_.load(std::memory_order_acquire); }  // in frames
  // How long it is, once that is known, and until then the greatest number.
  size_t size() const { return size_.load(std::memory_order_acquire); }
  size_t loop_begin() const { return loop_begin_; }
  size_t loop_end() const { return loop_end_; }  // may lie beyond the end

 private:
  class Decoder;

  void Append(std::span<const int16_t> samples);

  const int channels_;
  size_t loop_begin_ = 0, loop_end_ = SIZE_MAX;
  Block first_{channels_};
  Block* last_ = &first_;
  std::atomic<size_t> ready_{0}, size_{SIZE_MAX};
  std::unique_ptr<Decoder> decoder_;  // null when all is decoded
};

}  // namespace kiv::audio
