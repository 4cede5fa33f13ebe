#include "console/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <string_view>

namespace console {
namespace {

constexpr size_t kWhole = std::numeric_limits<size_t>::max();

bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

template <class Unit>
Unit Lower(Unit unit) {
  return unit >= 'A' && unit <= 'Z' ? unit + ('a' - 'A') : unit;
}
template <class Unit>
Unit Same(Unit unit) {
  return unit;
}

// Unit must be unsigned.
template <class Unit, Unit (*Fold)(Unit), class Text>
int Compare(const Text* a, const Text* b, size_t count) {
  for (size_t i = 0; i < count; ++i) {
    const Unit left = Fold(static_cast<Unit>(a[i])), right = Fold(static_cast<Unit>(b[i]));
    if (left != right) return left < right ? -1 : 1;
    if (!left) break;
  }
  return 0;
}

template <class Unit>
bool CopyWhole(Unit* to, size_t size, const Unit* text, size_t length) {
  if (!size) return false;
  const bool fits = length < size;
  if (fits) std::memmove(to, text, length * sizeof(Unit));
  to[fits ? length : 0] = Unit();
  return fits;
}

// The end of the characters that a number can consist of. A whole file may follow them.
const char* FindNumberEnd(const char* text) {
  return text + std::strspn(text, "0123456789abcdefABCDEF.+-");
}

// The value of a number's digits, or the largest one there is.
uint64_t ReadDigits(const char* text, int base) {
  uint64_t value = 0;
  if (std::from_chars(text, FindNumberEnd(text), value, base).ec == std::errc::result_out_of_range)
    return std::numeric_limits<uint64_t>::max();
  return value;
}

// Moves past blanks and a sign, and tells whether it was a minus.
bool SkipSign(const char*& text) {
  while (IsBlank(*text)) ++text;
  const bool minus = *text == '-';
  if (minus || *text == '+') ++text;
  return minus;
}

}  // namespace

int CompareNoCase(const char* a, const char* b) { return CompareNoCase(a, b, kWhole); }
int CompareNoCase(const char* a, const char* b, size_t count) {
  return Compare<unsigned char, Lower>(a, b, count);
}

int32_t ToInteger(const char* text) {
  const bool minus = SkipSign(text);
  const auto value = std::min<uint64_t>(ReadDigits(text, 10), 0x7FFF'FFFFu + minus);
  return static_cast<int32_t>(minus ? -value : value);
}

uint32_t ToUnsigned(const char* text, int base) {
  const bool minus = SkipSign(text);
  if (base == 16 && text[0] == '0' && ToLower(text[1]) == 'x') text += 2;
  const uint64_t value = ReadDigits(text, base);
  if (value > 0xFFFF'FFFF) return 0xFFFF'FFFF;
  return static_cast<uint32_t>(minus ? -value : value);
}

double ToDouble(const char* text) {
  const bool minus = SkipSign(text);
  // Words such as "inf" are no numbers here.
  if (!IsDigit(*text) && !(*text == '.' && IsDigit(text[1]))) return 0;
  double value = 0;
  const auto [end, error] = std::from_chars(text, FindNumberEnd(text), value);
  if (error == std::errc::result_out_of_range)
    value = std::string_view(text, end).find("-") == std::string_view::npos ? HUGE_VAL : 0;
  return minus ? -value : value;
}

bool ScanNumber(const char* text, const char* format, guest::Be<uint32_t>* number) {
  while (*format == '%' || IsDigit(*format) || *format == 'l') ++format;
  const int base = ToLower(*format) == 'x' ? 16 : 10;
  const char* digits = text;
  SkipSign(digits);
  const char digit = ToLower(*digits);
  if (!IsDigit(*digits) && !(base == 16 && digit >= 'a' && digit <= 'f')) return false;
  *number = ToUnsigned(text, base);
  return true;
}

int WideCompare(const WideUnit* a, const WideUnit* b) { return WideCompare(a, b, kWhole); }
int WideCompare(const WideUnit* a, const WideUnit* b, size_t count) {
  return Compare<char16_t, Same>(a, b, count);
}
int WideCompareNoCase(const WideUnit* a, const WideUnit* b, size_t count) {
  return Compare<char16_t, Lower>(a, b, count);
}

void WideCopy(WideUnit* to, size_t size, const WideUnit* text) {
  if (!size) return;
  const size_t length = std::min(WideLength(text), size - 1);
  std::memmove(to, text, length * sizeof *to);
  to[length] = u'\0';
}
void WideAppend(WideUnit* to, size_t size, const WideUnit* text) {
  const size_t length = std::find(to, to + size, u'\0') - to;
  WideCopy(to + length, size - length, text);
}

bool CopyIfFits(char* to, size_t size, const char* text) {
  return CopyWhole(to, size, text, std::strlen(text));
}
bool CopyIfFits(WideUnit* to, size_t size, const WideUnit* text) {
  return CopyWhole(to, size, text, WideLength(text));
}

}  // namespace console
