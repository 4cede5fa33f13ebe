#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// The outer form of XMA data: packets of 2048 bytes, in which frames follow each other bit by bit.
namespace kiv::audio {

inline constexpr size_t kXmaPacket = 2048;    // in bytes
inline constexpr size_t kXmaFrameSize = 512;  // in samples of each channel

// How many frames of the first stream begin before this bit of the data.
size_t CountXmaFrames(std::span<const uint8_t> data, size_t bit);

}  // namespace kiv::audio
