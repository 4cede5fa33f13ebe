#include "game/core/text.h"

namespace tavrin {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

void Append(std::string& text, char32_t code) {
  if (code < 0x80) {
    text += static_cast<char>(code);
    return;
  }
  const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
  text += static_cast<char>((0xFF00 >> (more + 1) & 0xFF) | code >> (6 * more));
  for (int i = more - 1; i >= 0; --i) text += static_cast<char>(0x80 | (code >> (6 * i) & 0x3F));
}

bool IsSurrogate(char32_t code) { return code >= 0xD800 && code < 0xE000; }

// Reads one character and moves the text past it.
char32_t Next(std::string_view& text) {
  const auto lead = static_cast<unsigned char>(text[0]);
  const size_t length = lead < 0x80       ? 1
                        : lead >> 5 == 6  ? 2
                        : lead >> 4 == 14 ? 3
                        : lead >> 3 == 30 ? 4
                                          : 0;
  char32_t code = length > 1 ? lead & (0x7F >> length) : lead;
  size_t i = 1;
  for (; i < length && i < text.size() && (text[i] & 0xC0) == 0x80; ++i)
    code = code << 6 | (text[i] & 0x3F);
  text.remove_prefix(i);
  constexpr char32_t kLowest[] = {0, 0, 0x80, 0x800, 0x10000};
  const bool valid =
      length && i == length && code >= kLowest[length] && code < 0x110000 && !IsSurrogate(code);
  return valid ? code : kReplacement;
}

}  // namespace

std::string ToUtf8(const WideUnit* text, size_t length) {
  std::string result;
  for (size_t i = 0; i < length; ++i) {
    char32_t code = text[i];
    if (IsSurrogate(code)) {
      const char32_t low = code < 0xDC00 && i + 1 < length ? char32_t{text[i + 1]} : 0;
      if (low >= 0xDC00 && low < 0xE000) {
        code = 0x10000 + ((code - 0xD800) << 10) + (low - 0xDC00);
        ++i;
      } else {
        code = kReplacement;
      }
    }
    Append(result, code);
  }
  return result;
}

std::u16string ToUtf16(std::string_view utf8) {
  std::u16string result;
  while (!utf8.empty()) {
    char32_t code = Next(utf8);
    if (code >= 0x10000) {
      code -= 0x10000;
      result += static_cast<char16_t>(0xD800 + (code >> 10));
      code = 0xDC00 + (code & 0x3FF);
    }
    result += static_cast<char16_t>(code);
  }
  return result;
}

}  // namespace tavrin
