#include "console/image.h"

#include <png.h>
#include <turbojpeg.h>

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
  return png_image_begin_read_from_memory(&image, data, size);
}

ImageSize JpegSize(const JpegDecoder& decoder, const void* data, size_t size) {
  int width = 0, height = 0, sampling, colours;
  if (tjDecompressHeader3(decoder.get(), static_cast<const unsigned char*>(data), size, &width,
                          &height, &sampling, &colours))
    return {};
  return {static_cast<uint32_t>(width), static_cast<uint32_t>(height)};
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
  return WithinLimits(JpegSize(JpegDecoder(tjInitDecompress()), data, size));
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
  } else {
    const JpegDecoder decoder(tjInitDecompress());
    done = !tjDecompress2(decoder.get(), static_cast<const unsigned char*>(data), size,
                          reinterpret_cast<unsigned char*>(pixels.data()), static_cast<int>(width),
                          0, static_cast<int>(height), TJPF_BGRA, 0) ||
           tjGetErrorCode(decoder.get()) == TJERR_WARNING;  // the end is missing
  }
  if (!done) pixels.clear();
  return pixels;
}

}  // namespace console
