#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// The player's copy of the title: an executable of the console, of which the game uses the data.
namespace kiv {

// What a file says about its title.
struct TitleInfo {
  uint32_t title_id = 0;
  uint32_t entry_point = 0;
};

// Loads the file into guest memory, which nobody has changed yet, and completes the virtual tables.
// The key of an encrypted one comes from the setting title_key. Returns what went wrong, for the
// player to read, or an empty text.
std::string LoadTitleImage(const std::string& path, TitleInfo* info = nullptr);

// Whether a file holds the title, encrypted or not: no other one has its size and its place in
// memory.
bool IsTitleImage(std::span<const uint8_t> file);

// The same as LoadTitleImage from the bytes of a file, into zeroed memory of the image's size. The
// key has 32 hexadecimal digits.
std::string UnpackTitleImage(std::span<const uint8_t> file, std::string_view key,
                             std::span<uint8_t> image, TitleInfo* info = nullptr);

}  // namespace kiv
