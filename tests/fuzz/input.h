#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <iterator>
#include <string>

namespace tests {

// The bytes that a fuzzer makes up, taken as choices. When they are used up, zeros follow.
class Input {
 public:
  Input(const uint8_t* data, size_t size) : rest_(data, data + size) {}

  bool IsAtEnd() const { return rest_.empty(); }
  // A number below a limit.
  size_t Take(size_t end) {
    size_t number = 0;
    for (size_t range = 1; range < end && !rest_.empty(); range <<= 8, rest_.pop_front())
      number = number << 8 | rest_.front();
    return end ? number % end : 0;
  }

 private:
  std::deque<uint8_t> rest_;
};

// Writes a number that readers may stumble over: whole or with a fraction, of one to eight
// bytes.
inline void ChangeBytes(std::string* bytes, size_t place, Input* input) {
  constexpr uint64_t kFloatNan = 0x7FC00000, kFloatLarge = 0xFF700000;
  constexpr uint64_t kNan = 0x7FF8ull << 48, kLarge = 0x7FE0ull << 48, kMinusTwo = 0xC0ull << 56;
  constexpr uint64_t kValues[] = {0,         1,         32,        1 << 16,   ~0ull,
                                  INT16_MAX, INT32_MAX, INT64_MAX, 1u << 31,  1ull << 63,
                                  kNan,      kLarge,    kMinusTwo, kFloatNan, kFloatLarge};
  const uint64_t value = kValues[input->Take(std::size(kValues))];
  std::string word;
  for (int byte = 1 << input->Take(4); byte-- > 0;) word += static_cast<char>(value >> 8 * byte);
  bytes->replace(place, word.size(), word);
}

}  // namespace tests
