#pragma once

#include <string>

namespace tests {

// A file of the sample title that code makes. One line in any source file of this folder adds it:
//   TITLE_FILE("data/textures/white.dds", MakeTexture(4, 4, 0xFFFFFFFF));
// Texts need no code: what lies in tests/title/data becomes part of the title as it is; those in
// its folder "strings" in 16-bit units.
struct TitleFile {
  TitleFile(const char* path, std::string (*make)()) : path(path), make(make), next(first) {
    first = this;
  }

  const char* const path;
  std::string (*const make)();
  const TitleFile* const next;

  static inline constinit const TitleFile* first = nullptr;
};

}  // namespace tests

#define TITLE_FILE(path, ...) TITLE_FILE_AT(__COUNTER__, path, __VA_ARGS__)
#define TITLE_FILE_AT(number, ...) TITLE_FILE_NAMED(number, __VA_ARGS__)
#define TITLE_FILE_NAMED(number, path, ...)                 \
  static const ::tests::TitleFile title_file_##number(path, \
                                                      []() -> std::string { return __VA_ARGS__; })
