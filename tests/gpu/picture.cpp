#include "tests/gpu/picture.h"

#include <gtest/gtest.h>
#include <png.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "runtime/folders.h"

namespace tests {

Picture ReadPicture(const std::string& path) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_file(&image, path.c_str())) return {};
  image.format = PNG_FORMAT_BGRA;
  Picture picture{static_cast<int>(image.width), static_cast<int>(image.height), {}};
  picture.pixels.resize(size_t{image.width} * image.height);
  return png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr) ? picture
                                                                                   : Picture();
}

void WritePicture(const Picture& picture, const std::string& path) {
  std::filesystem::create_directories(std::filesystem::path(path).parent_path());
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(picture.width);
  image.height = static_cast<png_uint_32>(picture.height);
  image.format = PNG_FORMAT_BGRA;
  EXPECT_TRUE(png_image_write_to_file(&image, path.c_str(), 0, picture.pixels.data(), 0, nullptr))
      << path;
}

void ExpectPicture(const Picture& picture, const char* name, int tolerance) {
  const std::string file = "pictures/" + std::string(name) + ".png";
  const Picture expected = ReadPicture(TAVRIN_GPU_TESTS "/" + file);
  size_t different = picture.pixels.size();
  int worst = 255;
  if (expected.width == picture.width && expected.height == picture.height) {
    different = 0;
    worst = 0;
    for (size_t i = 0; i < picture.pixels.size(); ++i) {
      int difference = 0;
      for (int shift = 0; shift < 32; shift += 8)
        difference =
            std::max(difference, std::abs(static_cast<int>(picture.pixels[i] >> shift & 255) -
                                          static_cast<int>(expected.pixels[i] >> shift & 255)));
      different += difference > tolerance;
      worst = std::max(worst, difference);
    }
  }
  if (!different) return;
  const auto actual = kiv::filesystem::GetExecutableFolder() / file;
  WritePicture(picture, actual.string());
  ADD_FAILURE() << different << " of " << picture.pixels.size() << " pixels differ from tests/gpu/"
                << file << ", by up to " << worst << "; the picture is in " << actual;
}

}  // namespace tests
