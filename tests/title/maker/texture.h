#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tests {

// A picture to draw into. Pixels have alpha, red, green, blue from the highest byte; rows come from
// the top.
struct Canvas {
  Canvas(int width, int height, uint32_t colour)
      : width(width), height(height), pixels(static_cast<size_t>(width) * height, colour) {}
  uint32_t& At(int x, int y) { return pixels[static_cast<size_t>(y) * width + x]; }

  int width, height;
  std::vector<uint32_t> pixels;
};

// The bytes of a .dds file with all smaller versions of the picture.
std::string MakeTexture(const Canvas& canvas);
std::string MakeTexture(int width, int height, uint32_t colour);

}  // namespace tests
