#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tests {

struct Picture {
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;  // alpha, red, green, blue from the highest byte; rows from the top

  uint32_t At(int x, int y) const { return pixels[static_cast<size_t>(y * width + x)]; }
};

// Compares with tests/gpu/pictures/NAME.png: no channel of a pixel may differ by more than the
// tolerance. When one does, or there is no such file, the test fails and the picture is written to
// pictures/NAME.png beside the test program, to be looked at and perhaps to become the expected
// one.
void ExpectPicture(const Picture& picture, const char* name, int tolerance = 2);

Picture ReadPicture(const std::string& path);
void WritePicture(const Picture& picture, const std::string& path);

}  // namespace tests
