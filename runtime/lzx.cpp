#include "runtime/lzx.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <memory>

namespace kiv {
namespace {

static_assert(std::endian::native == std::endian::little);

// After this many bytes of output, the packer fills up its last unit of bits.
constexpr size_t kFrame = 1 << 15;

struct Damaged {};

// Bits from 16-bit little-endian units, highest first.
class BitReader {
 public:
  explicit BitReader(std::span<const uint8_t> data) : data_(data) {}

  // Makes at least 32 bits available. After the data, there are zeros; CheckEnd notices them.
  void Fill() {
    if (count_ >= 32) return;
    uint32_t units = 0;
    if (next_ < data_.size())
      std::memcpy(&units, &data_[next_], std::min<size_t>(data_.size() - next_, 4));
    next_ += 4;
    bits_ |= uint64_t{std::rotl(units, 16)} << (32 - count_);
    count_ += 32;
  }
  uint32_t Peek16() const { return static_cast<uint32_t>(bits_ >> 48); }
  void Skip(int count) {
    bits_ <<= count;
    count_ -= count;
  }
  uint32_t Take(int count) {
    const uint64_t value = bits_ >> 1 >> (63 - count);
    Skip(count);
    return static_cast<uint32_t>(value);
  }
  uint32_t Read(int count) {
    Fill();
    return Take(count);
  }

  // Goes on with the next unit, unless this one has just begun.
  void Align() { Skip(count_ % 16); }

  void CheckEnd() const {
    if (next_ - count_ / 8 > data_.size()) throw Damaged();
  }

  // Bytes that lie between the bits.
  std::span<const uint8_t> ReadBytes(size_t size) {
    CheckEnd();
    next_ -= count_ / 8;
    bits_ = count_ = 0;
    if (size > data_.size() - next_) throw Damaged();
    next_ += size;
    return data_.subspan(next_ - size, size);
  }
  void SkipByteIfAny() { next_ += next_ < data_.size(); }

 private:
  const std::span<const uint8_t> data_;
  size_t next_ = 0;
  uint64_t bits_ = 0;  // the next one on top
  int count_ = 0;
};

// A prefix code with code words of up to 16 bits.
class Code {
 public:
  static constexpr int kMostSymbols = 256 + 8 * 50;

  // The length of each symbol's word, 0 for none. They stay between blocks, which store changes.
  std::array<uint8_t, kMostSymbols> lengths{};

  // Makes the tables from the lengths.
  void Build(int symbols) {
    std::array<uint32_t, 18> first{};  // where the words of each length start in sorted_
    for (int i = 0; i < symbols; ++i) ++first[lengths[i] + 1];
    first[1] = 0;
    uint32_t word = 0;  // with 16 bits
    for (int length = 1; length <= 16; ++length) {
      const uint32_t count = first[length + 1];
      first[length + 1] += first[length];
      start_[length] = word;
      index_[length] = static_cast<uint16_t>(first[length]);
      word += count << (16 - length);
      end_[length] = word;
    }
    empty_ = word == 0;
    if (!empty_ && word != 1 << 16) throw Damaged();
    for (int i = 0; i < symbols; ++i)
      if (lengths[i]) sorted_[first[lengths[i]]++] = static_cast<uint16_t>(i);
    for (uint32_t i = 0; i < direct_.size() && !empty_; ++i) {
      const uint32_t bits = i << (16 - kDirectBits);
      int length = 1;
      while (bits >= end_[length]) ++length;
      direct_[i] = {Find(bits, length), static_cast<uint8_t>(length)};
    }
  }

  int Read(BitReader& in) const {
    if (empty_) throw Damaged();
    const uint32_t bits = in.Peek16();
    Entry entry = direct_[bits >> (16 - kDirectBits)];
    if (entry.length > kDirectBits) {
      while (bits >= end_[entry.length]) ++entry.length;
      entry.symbol = Find(bits, entry.length);
    }
    in.Skip(entry.length);
    return entry.symbol;
  }

 private:
  static constexpr int kDirectBits = 10;
  struct Entry {
    uint16_t symbol;
    uint8_t length;
  };

  uint16_t Find(uint32_t bits, int length) const {
    return sorted_[index_[length] + ((bits - start_[length]) >> (16 - length))];
  }

  bool empty_ = true;
  std::array<uint32_t, 17> start_, end_;  // of the words of each length, with 16 bits
  std::array<uint16_t, 17> index_;
  std::array<uint16_t, kMostSymbols> sorted_;
  std::array<Entry, 1 << kDirectBits> direct_;  // for longer words: the least length
};

// Distances are stored as a slot and some bits that are added to its start.
struct Slot {
  uint32_t start, bits;
};
constexpr auto kSlots = [] {
  std::array<Slot, 51> slots{};
  for (uint32_t i = 0; i < slots.size(); ++i) {
    slots[i].bits = i < 4 ? 0 : std::min(i / 2 - 1, 17u);
    if (i) slots[i].start = slots[i - 1].start + (1 << slots[i - 1].bits);
  }
  return slots;
}();

class Decoder {
 public:
  Decoder(uint32_t window, std::span<uint8_t> output) : output_(output) {
    while (kSlots[slots_].start < window) ++slots_;
  }

  size_t position() const { return position_; }

  void Reset() {
    Finish();
    start_ = position_;
    block_left_ = 0;
    main_.lengths = length_.lengths = {};
    recent_ = {1, 1, 1};
  }

  void UnpackFrame(BitReader& in, size_t size) {
    if (position_ == start_) translated_size_ = in.Read(1) ? in.Read(32) : 0;
    const size_t end = position_ + size;
    while (position_ < end) {
      if (!block_left_) StartBlock(in);
      const size_t part = std::min(block_left_, end - position_);
      block_left_ -= part;
      if (type_ == kStored) {
        std::ranges::copy(in.ReadBytes(part), output_.begin() + position_);
        position_ += part;
        if (!block_left_ && odd_) in.SkipByteIfAny();
      } else {
        UnpackPart(in, position_ + part);
      }
    }
    in.Align();
    in.CheckEnd();
  }

  // Packers that expect x86 code replace the relative targets of calls by absolute ones. This puts
  // them back, when no later part refers to the bytes any more.
  void Finish() {
    if (!translated_size_) return;
    for (size_t frame = start_; frame < position_ && frame < 1 << 30; frame += kFrame) {
      const size_t end = std::min(frame + kFrame, position_);
      for (size_t i = frame; i + 10 < end; ++i) {
        if (output_[i] != 0xE8) continue;
        const auto place = static_cast<int32_t>(i), size = static_cast<int32_t>(translated_size_);
        int32_t target;
        std::memcpy(&target, &output_[i + 1], 4);
        if (target >= -place && target < size) {
          target += target >= 0 ? -place : size;
          std::memcpy(&output_[i + 1], &target, 4);
        }
        i += 4;
      }
    }
  }

 private:
  enum Type { kVerbatim = 1, kAligned, kStored };

  void StartBlock(BitReader& in) {
    type_ = in.Read(3);
    block_left_ = in.Read(24);
    if (type_ == kStored) {
      odd_ = block_left_ % 2;
      in.Read(1);  // a full unit when the last one was used up
      in.Align();
      std::memcpy(recent_.data(), in.ReadBytes(12).data(), 12);
      return;
    }
    if (type_ != kVerbatim && type_ != kAligned) throw Damaged();
    if (type_ == kAligned) {
      for (int i = 0; i < 8; ++i) aligned_.lengths[i] = static_cast<uint8_t>(in.Read(3));
      aligned_.Build(8);
    }
    ReadLengths(in, main_, 0, 256);
    ReadLengths(in, main_, 256, 256 + 8 * slots_);
    main_.Build(256 + 8 * slots_);
    ReadLengths(in, length_, 0, 249);
    length_.Build(249);
  }

  // Lengths are stored as differences to those of the last block, in a code of their own.
  void ReadLengths(BitReader& in, Code& code, int from, int to) {
    for (int i = 0; i < 20; ++i) differences_.lengths[i] = static_cast<uint8_t>(in.Read(4));
    differences_.Build(20);
    const auto next = [&] {
      in.Fill();
      return differences_.Read(in);
    };
    for (int i = from; i < to;) {
      int difference = next(), count = 1;
      const bool zeros = difference == 17 || difference == 18;
      if (difference == 17) count = in.Read(4) + 4;
      if (difference == 18) count = in.Read(5) + 20;
      if (difference == 19) {
        count = in.Read(1) + 4;
        difference = next();
      }
      if (count > to - i || (!zeros && difference > 16)) throw Damaged();
      const int length = zeros ? 0 : (code.lengths[i] + 17 - difference) % 17;
      std::fill_n(&code.lengths[i], count, static_cast<uint8_t>(length));
      i += count;
    }
  }

  void UnpackPart(BitReader& in, size_t end) {
    while (position_ < end) {
      in.Fill();
      const int symbol = main_.Read(in);
      if (symbol < 256) {
        output_[position_++] = static_cast<uint8_t>(symbol);
        continue;
      }
      size_t length = symbol % 8 + 2;
      if (length == 9) length += length_.Read(in);
      const int slot = (symbol - 256) / 8;
      uint32_t distance;
      if (slot < 3) {
        distance = recent_[slot];
        recent_[slot] = recent_[0];
      } else {
        distance = ReadDistance(in, kSlots[slot]);
        recent_[2] = recent_[1];
        recent_[1] = recent_[0];
      }
      recent_[0] = distance;
      if (length > end - position_) {
        if (end < output_.size()) throw Damaged();
        length = end - position_;  // some packers go on behind the last byte that counts
      }
      if (distance == 0 || distance > position_ - start_) throw Damaged();
      uint8_t* const to = &output_[position_];
      if (distance >= length)
        std::memcpy(to, to - distance, length);
      else
        for (size_t i = 0; i < length; ++i) to[i] = (to - distance)[i];
      position_ += length;
    }
  }

  uint32_t ReadDistance(BitReader& in, const Slot& slot) {
    in.Fill();
    const int bits = static_cast<int>(slot.bits);
    if (type_ == kVerbatim || bits < 3) return slot.start - 2 + in.Take(bits);
    const uint32_t high = in.Take(bits - 3) * 8;
    return slot.start - 2 + high + aligned_.Read(in);
  }

  const std::span<uint8_t> output_;
  size_t position_ = 0, start_ = 0;  // in the output; the latter where the packer started anew
  int slots_ = 0;
  uint32_t translated_size_ = 0;
  uint32_t type_ = 0;
  size_t block_left_ = 0;
  bool odd_ = false;
  std::array<uint32_t, 3> recent_;  // distances
  Code main_, length_, aligned_, differences_;
};

}  // namespace

bool UnpackLzx(std::span<const LzxPart> parts, uint32_t window, std::span<uint8_t> output,
               size_t reset_interval) {
  if (!std::has_single_bit(window) || window < kSmallestLzxWindow || window > kLargestLzxWindow)
    return false;
  const auto decoder = std::make_unique<Decoder>(window, output);
  decoder->Reset();
  try {
    for (const LzxPart& part : parts) {
      if (decoder->position() % kFrame || part.size > output.size() - decoder->position())
        return false;
      BitReader in(part.packed);
      for (size_t left = part.size; left;) {
        if (reset_interval && decoder->position() % reset_interval == 0) decoder->Reset();
        const size_t frame = std::min(left, kFrame);
        decoder->UnpackFrame(in, frame);
        left -= frame;
      }
    }
  } catch (Damaged) {
    return false;
  }
  decoder->Finish();
  return decoder->position() == output.size();
}

}  // namespace kiv
