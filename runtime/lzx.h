#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace kiv {

// A part of the packed data, and the size it unpacks to.
struct LzxPart {
  std::span<const uint8_t> packed;
  size_t size;
};

inline constexpr uint32_t kSmallestLzxWindow = 1 << 15, kLargestLzxWindow = 1 << 21;

// Unpacks LZX data, the compression of title images and archives. The output has exactly the size
// of all parts, and each part but the last a multiple of 32 KiB. The packer's window is a power of
// two. Some packers start anew at a fixed interval, also a multiple of 32 KiB.
// False when the data is damaged or was packed with another window.
bool UnpackLzx(std::span<const LzxPart> parts, uint32_t window, std::span<uint8_t> output,
               size_t reset_interval = 0);

}  // namespace kiv
