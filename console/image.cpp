#include "console/image.h"

#include <png.h>
#include <turbojpeg.h>

// For the formats that the libraries above can't read.
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_TGA
#define STBI_ONLY_BMP
#define STBI_NO_STDIO
#include <stb/stb_image.h>

#include <cstdlib>
#include <memory>

#include "console/texture_layout.h"
#include "guest/log.h"

namespace console {
namespace {

struct EndDecoder {
  void operator()(void* decoder) const { tjDestroy(decoder); }
};
using JpegDecoder = std::unique_ptr<void, EndDecoder>;

// Reads the head of a PNG file. `image` is to be freed with png_image_free.
bool BeginPng(png_image& image, const void* data, size_t size) {
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, data, size)) return false;
  image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;  // nobody stores them as amounts of light
  return true;
}

ImageSize JpegSize(const JpegDecoder& decoder, const void* data, size_t size) {
  int width = 0, height = 0, sampling, colours;
  if (tjDecompressHeader3(decoder.get(), static_cast<const unsigned char*>(data), size, &width,
                          &height, &sampling, &colours))
    return {};
  return {static_cast<uint32_t>(width), static_cast<uint32_t>(height)};
}

// For the two other formats.
ImageSize PlainSize(const void* data, size_t size) {
  int width = 0, height = 0, channels;
  if (!stbi_info_from_memory(static_cast<const stbi_uc*>(data), static_cast<int>(size), &width,
                             &height, &channels))
    return {};
  return {static_cast<uint32_t>(width), static_cast<uint32_t>(std::abs(height))};  // from the top
}
bool DecodePlain(const void* data, size_t size, std::vector<uint32_t>& pixels) {
  int width, height, channels;
  const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> bytes(
      stbi_load_from_memory(static_cast<const stbi_uc*>(data), static_cast<int>(size), &width,
                            &height, &channels, STBI_rgb_alpha),
      &stbi_image_free);
  if (!bytes) return false;
  const stbi_uc* from = bytes.get();
  for (uint32_t& pixel : pixels) {
    pixel = uint32_t{from[3]} << 24 | from[0] << 16 | from[1] << 8 | from[2];
    from += 4;
  }
  return true;
}

ImageSize WithinLimits(ImageSize size) {
  if (size.width <= kMaxTextureSide && size.height <= kMaxTextureSide) return size;
  guest::LogError("a picture of %u x %u is too large", size.width, size.height);
  return {};
}

}  // namespace

ImageSize ReadImageSize(const void* data, size_t size) {
  png_image png{};
  if (BeginPng(png, data, size)) {
    png_image_free(&png);
    return WithinLimits({png.width, png.height});
  }
  const ImageSize jpeg = JpegSize(JpegDecoder(tjInitDecompress()), data, size);
  return WithinLimits(jpeg.width ? jpeg : PlainSize(data, size));
}

std::vector<uint32_t> DecodeImage(const void* data, size_t size) {
  const auto [width, height] = ReadImageSize(data, size);
  std::vector<uint32_t> pixels(size_t{width} * height);
  if (pixels.empty()) return pixels;
  png_image png{};
  bool done;
  if (BeginPng(png, data, size)) {
    png.format = PNG_FORMAT_BGRA;
    done = png_image_finish_read(&png, nullptr, pixels.data(), 0, nullptr);
  } else if (const JpegDecoder decoder(tjInitDecompress()); JpegSize(decoder, data, size).width) {
    done = !tjDecompress2(decoder.get(), static_cast<const unsigned char*>(data), size,
                          reinterpret_cast<unsigned char*>(pixels.data()), static_cast<int>(width),
                          0, static_cast<int>(height), TJPF_BGRA, 0) ||
           tjGetErrorCode(decoder.get()) == TJERR_WARNING;  // the end is missing
  } else {
    done = DecodePlain(data, size, pixels);
  }
  if (!done) pixels.clear();
  return pixels;
}

}  // namespace console
