#include "console/image.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const auto [width, height] = console::ReadImageSize(data, size);
  if (uint64_t{width} * height > 1 << 20) return 0;  // takes long, and shows nothing new
  const auto pixels = console::DecodeImage(data, size);
  if (!pixels.empty() && pixels.size() != size_t{width} * height) __builtin_trap();
  return 0;
}
