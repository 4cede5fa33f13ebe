#pragma once

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

#include "game/core/characters.h"

namespace tavrin {

// Text in a place of fixed size, with a zero at its end. Longer text is cut.
template <size_t N>
class Text {
 public:
  constexpr Text() = default;
  Text(std::string_view text) { *this = text; }
  Text(const char* text) { *this = text; }
  Text& operator=(std::string_view text) {
    const size_t length = std::min(text.size(), N - 1);
    std::memmove(text_, text.data(), length);
    text_[length] = 0;
    return *this;
  }
  Text& operator=(const char* text) { return *this = std::string_view(text ? text : ""); }

  static constexpr size_t capacity() { return N; }
  size_t size() const { return strnlen(text_, N); }
  bool empty() const { return !text_[0]; }
  char* data() { return text_; }
  const char* c_str() const { return text_; }
  operator std::string_view() const { return {text_, size()}; }

  friend bool operator==(const Text& a, std::string_view b) { return std::string_view(a) == b; }

 private:
  char text_[N] = {};
};

using console::WideLength;

std::string ToUtf8(const WideUnit* text, size_t length);
inline std::string ToUtf8(const WideUnit* text) { return ToUtf8(text, WideLength(text)); }
std::u16string ToUtf16(std::string_view utf8);

// The same with 16-bit units.
template <size_t N>
class WideText {
 public:
  constexpr WideText() = default;
  WideText(std::u16string_view text) { *this = text; }
  WideText(const char16_t* text) { *this = std::u16string_view(text); }
  // Each byte is taken as a signed number. Null gives an empty text.
  WideText(const char* text) {
    const size_t length = text ? strnlen(text, N - 1) : 0;
    for (size_t i = 0; i < length; ++i)
      text_[i] = static_cast<char16_t>(static_cast<signed char>(text[i]));
  }
  WideText& operator=(std::u16string_view text) {
    const size_t length = std::min(text.size(), N - 1);
    std::copy_n(text.begin(), length, text_);
    text_[length] = u'\0';
    return *this;
  }
  WideText& operator=(const WideUnit* text) {
    size_t length = 0;
    for (; length < N - 1 && text && text[length] != u'\0'; ++length) text_[length] = text[length];
    text_[length] = u'\0';
    return *this;
  }

  static constexpr size_t capacity() { return N; }
  size_t size() const { return std::find(text_, text_ + N, u'\0') - text_; }
  bool empty() const { return text_[0] == u'\0'; }
  WideUnit* data() { return text_; }
  const WideUnit* c_str() const { return text_; }
  std::string utf8() const { return ToUtf8(text_, size()); }

 private:
  WideUnit text_[N];
};

}  // namespace tavrin
