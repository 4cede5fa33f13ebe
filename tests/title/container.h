#pragma once

#include <cstdint>
#include <string>

#include "guest/scalar.h"

namespace tests {

template <class T>
void Append(std::string& bytes, T value) {
  const guest::Packed<T> packed = value;
  bytes.append(reinterpret_cast<const char*>(&packed), sizeof packed);
}

// The console's executable container, of which runtime/title_image.h is the reader.
struct Container {
  uint16_t encryption = 0;
  uint16_t compression = 0;
  std::string blocks;  // what the compression needs to know
  std::string data;
  std::string session_key = std::string(16, '\0');
  uint32_t image_size = guest::kImage.size();
  uint32_t load_address = guest::kImage.start;

  std::string Write() const;
};

// Leaves out the longer runs of zeros.
Container PackRuns(const std::string& image);

// A block of LZX data that isn't made smaller. The first one of the data has a bit more in front.
std::string StoredLzxBlock(const std::string& bytes, bool first);

}  // namespace tests
