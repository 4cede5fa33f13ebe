#pragma once

#include <functional>
#include <string>

namespace tests {

// A file of the sample title that code makes. One line in any source file of this folder adds it:
//   TITLE_FILE("data/textures/white.dds", MakeTexture(4, 4, 0xFFFFFFFF));
// Text files need no code: those in tests/title/data become part of the title as they are, those in
// its folder "strings" in 16-bit units. Files by the dozen are made in a loop, and kept.
struct TitleFile {
  TitleFile(std::string path, std::function<std::string()> make)
      : path(std::move(path)), make(std::move(make)), next(first) {
    first = this;
  }
  TitleFile(const TitleFile&) = delete;

  const std::string path;
  const std::function<std::string()> make;
  const TitleFile* const next;

  static inline constinit const TitleFile* first = nullptr;
};

}  // namespace tests

#define TITLE_FILE(path, ...) TITLE_FILE_AT(__COUNTER__, path, __VA_ARGS__)
#define TITLE_FILE_AT(number, ...) TITLE_FILE_NAMED(number, __VA_ARGS__)
#define TITLE_FILE_NAMED(number, path, ...)                 \
  static const ::tests::TitleFile title_file_##number(path, \
                                                      []() -> std::string { return __VA_ARGS__; })
