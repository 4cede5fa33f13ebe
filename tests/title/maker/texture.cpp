#include "tests/title/maker/texture.h"

#include <algorithm>
#include <bit>

namespace tests {
namespace {

void Put(std::string& bytes, uint32_t value) {
  for (int i = 0; i < 4; ++i) bytes += static_cast<char>(value >> 8 * i);
}

// Half as large. What can't be seen doesn't count for the colour.
Canvas Halve(const Canvas& canvas) {
  Canvas half(std::max(1, canvas.width / 2), std::max(1, canvas.height / 2), 0);
  const int right = canvas.width > 1, down = canvas.height > 1 ? canvas.width : 0;
  for (int y = 0; y < half.height; ++y)
    for (int x = 0; x < half.width; ++x) {
      const uint32_t* const first =
          &canvas.pixels[static_cast<size_t>(y) * 2 * down + static_cast<size_t>(x) * 2 * right];
      const uint32_t four[] = {first[0], first[right], first[down], first[right + down]};
      uint32_t alpha = 0, weights = 0, sums[3] = {};
      for (const uint32_t pixel : four) {
        alpha += pixel >> 24;
        const uint32_t weight = (pixel >> 24) * 255 + 1;
        weights += weight;
        for (int i = 0; i < 3; ++i) sums[i] += (pixel >> 8 * i & 0xFF) * weight;
      }
      uint32_t& result = half.At(x, y) = (alpha + 2) / 4 << 24;
      for (int i = 0; i < 3; ++i) result |= (sums[i] + weights / 2) / weights << 8 * i;
    }
  return half;
}

}  // namespace

std::string MakeTexture(const Canvas& canvas) {
  const auto width = static_cast<uint32_t>(canvas.width);
  const auto height = static_cast<uint32_t>(canvas.height);
  const auto levels = static_cast<uint32_t>(std::bit_width(std::max(width, height)));
  std::string bytes = "DDS ";
  for (const uint32_t word : {124u, 0x2100Fu, height, width, width * 4, 0u, levels})
    Put(bytes, word);
  bytes.append(44, '\0');
  // Pixels of 32 bits with these masks.
  for (const uint32_t word : {32u, 0x41u, 0u, 32u, 0xFF0000u, 0xFF00u, 0xFFu, 0xFF000000u})
    Put(bytes, word);
  for (const uint32_t word : {0x401008u, 0u, 0u, 0u, 0u}) Put(bytes, word);
  Canvas level = canvas;
  for (uint32_t i = 0; i < levels; ++i) {
    for (const uint32_t pixel : level.pixels) Put(bytes, pixel);
    level = Halve(level);
  }
  return bytes;
}

std::string MakeTexture(int width, int height, uint32_t colour) {
  return MakeTexture(Canvas(width, height, colour));
}

}  // namespace tests
