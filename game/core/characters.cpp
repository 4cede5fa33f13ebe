#include "game/core/characters.h"

#include <cstring>

#include "guest/function.h"

namespace tavrin {
namespace {

constexpr bool IsSpace(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

template <class Unit>
const Unit* SkipSpaces(const Unit* text, guest::Be<uint32_t>* lines) {
  for (; IsSpace(static_cast<char>(*text)); ++text)
    if (lines && *text == '\n') ++*lines;
  return text;
}

// How many points there are among the digits, or -1 when there is anything else.
template <class Unit>
int CountPoints(const Unit* text, int32_t length) {
  int points = 0;
  for (; length > 0; --length, ++text) {
    if (*text == '.')
      ++points;
    else if (!IsDigitChar(static_cast<char>(*text)))
      return -1;
  }
  return points;
}

template <class Unit>
bool IsInteger(const Unit* text, int32_t length) {
  const bool minus = *text == '-';
  return CountPoints(text + minus, length - minus) == 0;
}

template <class Unit>
bool IsDecimal(const Unit* text, int32_t length) {
  const bool minus = *text == '-';
  return CountPoints(text + minus, length - minus) == 1;
}

// Each byte is taken as a signed number.
void NarrowToWide(WideUnit* wide, const char* text) {
  for (; *text; ++text) *wide++ = static_cast<char16_t>(static_cast<signed char>(*text));
  *wide = u'\0';
}

}  // namespace

void ToLowerInPlace(char* text) {
  for (; *text; ++text) *text = ToLower(*text);
}

void NormalizePathSeparators(char* path, bool forward) {
  const char separator = forward ? '/' : '\\';
  char* to = path;
  for (const char* from = path; *from; ++from) {
    const char c = *from == '/' || *from == '\\' ? separator : *from;
    if (c != separator || to == path || to[-1] != separator) *to++ = c;
  }
  *to = 0;
}

void NormalizePath(char* path) {
  NormalizePathSeparators(path, false);
  ToLowerInPlace(path);
}

const char* StrStrNoCase(const char* text, const char* pattern) {
  const size_t size = std::strlen(text), wanted = std::strlen(pattern);
  if (!wanted) return nullptr;
  for (size_t i = 0; size > wanted && i <= size - wanted; ++i) {
    size_t equal = 0;
    while (equal < wanted && ToLower(text[i + equal]) == ToLower(pattern[equal])) ++equal;
    if (equal == wanted) return text + i;
  }
  return nullptr;
}

bool IsKeyBreakChar(char c) {
  const char lower = ToLower(c);
  return !((lower >= 'a' && lower <= 'z') || IsDigitChar(c) || c == '_' || c == '-');
}

const char* SkipWhitespace(const char* text, guest::Be<uint32_t>* lines) {
  return SkipSpaces(text, lines);
}
const WideUnit* SkipWhitespaceW(const WideUnit* text, guest::Be<uint32_t>* lines) {
  return SkipSpaces(text, lines);
}

bool IsIntegerString(const char* text, int32_t length) { return IsInteger(text, length); }
bool IsIntegerStringW(const WideUnit* text, int32_t length) { return IsInteger(text, length); }
bool IsDecimalString(const char* text, int32_t length) { return IsDecimal(text, length); }
bool IsDecimalStringW(const WideUnit* text, int32_t length) { return IsDecimal(text, length); }

GUEST_FUNCTION(0x82219208, IsDigitChar);
GUEST_FUNCTION(0x82219230, StrStrNoCase);
GUEST_FUNCTION(0x82219338, ToLowerInPlace);
GUEST_FUNCTION(0x822193A0, NormalizePathSeparators);
GUEST_FUNCTION(0x82219538, NarrowToWide);
GUEST_FUNCTION(0x82219598, SkipWhitespace);
GUEST_FUNCTION(0x82219618, SkipWhitespaceW);
GUEST_FUNCTION(0x82219698, IsDecimalString);
GUEST_FUNCTION(0x82219728, IsDecimalStringW);
GUEST_FUNCTION(0x822197C0, IsKeyBreakChar);
GUEST_FUNCTION(0x82219858, IsIntegerString);
GUEST_FUNCTION(0x822198C0, IsIntegerStringW);

}  // namespace tavrin
