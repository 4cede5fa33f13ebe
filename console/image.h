#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace console {

// A picture file in memory: PNG, JPEG, TGA or BMP.
struct ImageSize {
  uint32_t width = 0, height = 0;  // 0 when the file is none of them
};
ImageSize ReadImageSize(const void* data, size_t size);

// Its pixels from the top left corner; alpha, red, green, blue from the highest byte. Empty when
// the file is damaged.
std::vector<uint32_t> DecodeImage(const void* data, size_t size);

}  // namespace console
