#pragma once

#include <string>

namespace tests {

// Reads what is written on the sample title's picture, as a player does: from the letters that the
// game draws. Make it before the pages. Texts are their keys, whatever the language.
class PictureReader {
 public:
  PictureReader();
  ~PictureReader();

  // Line by line from the top, with " | " between texts that stand apart.
  std::string Read();
  // Whether this can be read on one line.
  bool Sees(const std::string& text) { return Read().find(text) != std::string::npos; }
};

}  // namespace tests
