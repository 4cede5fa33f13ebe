#pragma once

#include <cstddef>
#include <cstdint>

// How the texels of a texture lie in memory. Everything here is plain computation.
namespace console {

// The console's code for a texture format. Bits 0 to 5 say what a texel is, bits 6 and 7 the byte
// order, bit 8 whether the texture is tiled, and four times three bits from 18 on what a program
// reads as red, green, blue and alpha.
struct TextureFormat {
  enum Texel : uint32_t {
    kColour = 6,
    kDxt1 = 18,
    kDxt3 = 19,
    kDxt5 = 20,
    kDepth = 22,
  };
  enum class Swap { kNone, kIn16Bits, kIn32Bits, kHalves };

  uint32_t code;

  uint32_t texel() const { return code & 63; }
  Swap swap() const { return static_cast<Swap>(code >> 6 & 3); }
  bool tiled() const { return code >> 8 & 1; }
  uint32_t channel(int index) const { return code >> (18 + 3 * index) & 7; }

  bool compressed() const { return texel() >= kDxt1 && texel() <= kDxt5; }
  // Texels lie in blocks: squares of 4 x 4 in compressed formats, else single ones.
  uint32_t block_side() const { return compressed() ? 4 : 1; }
  uint32_t block_size() const { return !compressed() ? 4 : texel() == kDxt1 ? 8 : 16; }
};

inline constexpr uint32_t kMaxTextureSide = 8192;
struct TextureSize {
  uint32_t width, height;
  bool operator==(const TextureSize&) const = default;
};
TextureSize SizeOfLevel(TextureSize base, uint32_t level);

// One level in memory. The smallest levels of a tiled texture share one place, from which their
// blocks start at column `x` and row `y`.
struct LevelLayout {
  uint32_t offset;         // from the base level's texels, or for the others from the first of them
  uint32_t columns, rows;  // in blocks
  uint32_t x, y;
  uint32_t pitch;  // bytes from one row to the next; in a tiled texture, of as many rows of blocks
};
LevelLayout LayoutOfLevel(TextureSize base, uint32_t level, TextureFormat format);
uint32_t BaseMemorySize(TextureSize base, TextureFormat format);
uint32_t MipMemorySize(TextureSize base, uint32_t levels, TextureFormat format);

// Copies a level between its place in memory, which starts at `memory`, and rows of blocks. Bytes
// keep their order.
void WriteLevel(const LevelLayout& layout, TextureFormat format, void* memory, const void* rows,
                size_t row_pitch);
void ReadLevel(const LevelLayout& layout, TextureFormat format, const void* memory, void* rows,
               size_t row_pitch);

// Reverses bytes as the format asks.
void SwapBytes(TextureFormat::Swap swap, void* to, const void* from, size_t size);

}  // namespace console
