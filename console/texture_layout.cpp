#include "console/texture_layout.h"

#include <immintrin.h>

#include <algorithm>
#include <bit>
#include <cstring>

namespace console {
namespace {

constexpr uint32_t kTile = 32;        // blocks on each side
constexpr uint32_t kPage = 4096;      // levels start at one
constexpr uint32_t kSharedSide = 16;  // levels share a place when a side has no more texels
constexpr uint32_t kLinearPitch = 256;
constexpr uint32_t kRun = 16;  // bytes of a tiled row that lie side by side

constexpr uint32_t RoundUp(uint32_t value, uint32_t to) { return (value + to - 1) / to * to; }
uint32_t InBlocks(uint32_t texels, TextureFormat format) {
  return (texels + format.block_side() - 1) / format.block_side();
}

TextureSize Rounded(TextureSize size) {
  return {std::bit_ceil(size.width), std::bit_ceil(size.height)};
}

// The first of the levels that share a place.
uint32_t FirstSharedLevel(TextureSize base) {
  const TextureSize size = Rounded(base);
  const uint32_t shorter = std::min(size.width, size.height);
  return shorter <= kSharedSide ? 0 : std::countr_zero(shorter / kSharedSide);
}

uint32_t PitchOf(uint32_t columns, TextureFormat format) {
  return format.tiled() ? RoundUp(columns, kTile) * format.block_size()
                        : RoundUp(columns * format.block_size(), kLinearPitch);
}

// For all levels but the base, sides are rounded up to powers of two.
uint32_t RoomForLevel(TextureSize base, uint32_t level, TextureFormat format) {
  const TextureSize size = SizeOfLevel(Rounded(base), level);
  uint32_t rows = InBlocks(size.height, format);
  if (format.tiled()) rows = RoundUp(rows, kTile);
  return RoundUp(PitchOf(InBlocks(size.width, format), format) * rows, kPage);
}

// A tile takes one stretch of memory. In it, a row of eight blocks keeps close to the rows next to
// it, and pieces of 64 bytes alternate between the four banks of the memory.
inline size_t TiledOffset(uint32_t x, uint32_t y, uint32_t tiles_in_row, uint32_t block_size) {
  const uint32_t shift = std::countr_zero(block_size);
  const size_t tile = y / kTile * tiles_in_row + x / kTile;
  const uint32_t in_rows = ((x & 7) | (y & 6) << 2) << shift;
  const size_t packed = tile << (shift + 7) | (y >> 3 & 1) << (shift + 6) | (in_rows & ~15u) << 1 |
                        (y & 1) << 4 | (in_rows & 15);
  const uint32_t bank = ((x >> 3) + (y >> 3 & 1) * 2) & 3;
  return packed >> 9 << 12 | (y >> 4 & 1) << 11 | (packed >> 6 & 7) << 8 | bank << 6 |
         (packed & 63);
}

// Calls copy(offset in memory, offset in the rows, size) for each piece that lies in one run.
template <class Copy>
void ForEachPiece(const LevelLayout& layout, TextureFormat format, size_t row_pitch, Copy copy) {
  const uint32_t size = format.block_size(), blocks_in_run = std::max(kRun / size, 1u);
  const auto columns = std::min<uint32_t>(layout.columns, row_pitch / size);
  const uint32_t tiles_in_row = layout.pitch / size / kTile;
  for (uint32_t row = 0; row < layout.rows; ++row) {
    if (!format.tiled()) {
      copy(size_t{row} * layout.pitch, row * row_pitch, size_t{columns} * size);
      continue;
    }
    for (uint32_t column = 0; column < columns;) {
      const uint32_t x = layout.x + column;
      const uint32_t count = std::min(blocks_in_run - (x & (blocks_in_run - 1)), columns - column);
      copy(TiledOffset(x, layout.y + row, tiles_in_row, size),
           row * row_pitch + size_t{column} * size, size_t{count} * size);
      column += count;
    }
  }
}

// Most pieces are whole runs.
void CopyPiece(std::byte* to, const std::byte* from, size_t size) {
  size == kRun ? std::memcpy(to, from, kRun) : std::memcpy(to, from, size);
}

}  // namespace

TextureSize SizeOfLevel(TextureSize base, uint32_t level) {
  return {std::max(base.width >> level, 1u), std::max(base.height >> level, 1u)};
}

LevelLayout LayoutOfLevel(TextureSize base, uint32_t level, TextureFormat format) {
  const TextureSize size = SizeOfLevel(base, level);
  const uint32_t shared = format.tiled() ? FirstSharedLevel(base) : ~0u;
  LevelLayout layout{0, InBlocks(size.width, format), InBlocks(size.height, format), 0, 0, 0};
  for (uint32_t before = 1; before < std::min(level, shared); ++before)
    layout.offset += RoomForLevel(base, before, format);

  const TextureSize rounded = Rounded(base);
  const TextureSize room = level == 0 ? base : SizeOfLevel(rounded, std::min(level, shared));
  layout.pitch = PitchOf(InBlocks(room.width, format), format);
  if (level < shared) return layout;

  // Three of them stand one after another along the shorter side, the rest along the longer one.
  const uint32_t index = level - shared;
  const bool wide = rounded.width > rounded.height;
  const uint32_t longer = std::max(rounded.width, rounded.height) >> shared;
  const uint32_t start =
      (index < 3 ? kSharedSide >> index : longer >> (index - 2)) / format.block_side();
  ((index < 3) == wide ? layout.y : layout.x) = start;
  return layout;
}

uint32_t BaseMemorySize(TextureSize base, TextureFormat format) {
  uint32_t rows = InBlocks(base.height, format);
  if (format.tiled()) rows = RoundUp(rows, kTile);
  return RoundUp(PitchOf(InBlocks(base.width, format), format) * rows, kPage);
}

uint32_t MipMemorySize(TextureSize base, uint32_t levels, TextureFormat format) {
  if (levels < 2) return 0;
  const uint32_t last = format.tiled() ? std::min(levels - 1, FirstSharedLevel(base)) : levels - 1;
  if (last == 0) return RoomForLevel(base, 0, format);  // all of them share a place
  uint32_t size = 0;
  for (uint32_t level = 1; level <= last; ++level) size += RoomForLevel(base, level, format);
  return size;
}

void WriteLevel(const LevelLayout& layout, TextureFormat format, void* memory, const void* rows,
                size_t row_pitch) {
  ForEachPiece(layout, format, row_pitch, [&](size_t to, size_t from, size_t size) {
    CopyPiece(static_cast<std::byte*>(memory) + to, static_cast<const std::byte*>(rows) + from,
              size);
  });
}

void ReadLevel(const LevelLayout& layout, TextureFormat format, const void* memory, void* rows,
               size_t row_pitch) {
  ForEachPiece(layout, format, row_pitch, [&](size_t from, size_t to, size_t size) {
    CopyPiece(static_cast<std::byte*>(rows) + to, static_cast<const std::byte*>(memory) + from,
              size);
  });
}

void SwapBytes(TextureFormat::Swap swap, void* to, const void* from, size_t size) {
  // Where the bytes of each word come from, the lowest first.
  constexpr int kOrders[] = {0x03020100, 0x02030001, 0x00010203, 0x01000302};
  const __m256i order = _mm256_add_epi32(
      _mm256_set1_epi32(kOrders[static_cast<int>(swap)]),
      _mm256_broadcastsi128_si256(_mm_set_epi32(0x0C0C0C0C, 0x08080808, 0x04040404, 0)));
  const auto change = [&](size_t start, size_t count) {
    __m256i bytes{};
    std::memcpy(&bytes, static_cast<const std::byte*>(from) + start, count);
    bytes = _mm256_shuffle_epi8(bytes, order);
    std::memcpy(static_cast<std::byte*>(to) + start, &bytes, count);
  };
  size_t done = 0;
  for (; done + sizeof(__m256i) <= size; done += sizeof(__m256i)) change(done, sizeof(__m256i));
  const size_t unit = swap == TextureFormat::Swap::kIn16Bits ? 2 : 4;
  if (const size_t rest = (size - done) / unit * unit) change(done, rest);
}

}  // namespace console
