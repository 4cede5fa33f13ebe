#include "game/data/tokenizer.h"

#include <algorithm>
#include <cstring>

#include "guest/function.h"

namespace tavrin {
namespace {

// Only the low byte of a wide character counts.
template <class Unit>
constexpr char Low(Unit unit) {
  return static_cast<char>(unit);
}

const char* SkipBlanks(const char* text, Be<uint32_t>* lines) {
  return SkipWhitespace(text, lines);
}
const WideUnit* SkipBlanks(const WideUnit* text, Be<uint32_t>* lines) {
  return SkipWhitespaceW(text, lines);
}

int Compare(const char* a, const char* b, size_t length, bool match_case) {
  return match_case ? std::strncmp(a, b, length) : console::CompareNoCase(a, b, length);
}
int Compare(const WideUnit* a, const WideUnit* b, size_t length, bool match_case) {
  return match_case ? console::WideCompare(a, b, length) : console::WideCompareNoCase(a, b, length);
}

// The end of the token that starts here. A point is part of a number, but not of a word.
template <class Unit>
const Unit* FindTokenEnd(const Unit* text) {
  if (*text == 0) return text;
  if (IsKeyBreakChar(Low(*text))) return text + 1;
  const Unit* end = text + (*text == '-');
  while (IsDigitChar(Low(*end))) ++end;
  if (*end == '.') {
    do ++end;
    while (IsDigitChar(Low(*end)));
    return end;
  }
  while (!IsKeyBreakChar(Low(*end))) ++end;
  return end;
}

}  // namespace

template <class Unit>
const Unit* TokenizerOf<Unit>::Next() {
  if (!cursor) return token;
  const Unit* start = SkipBlanks(cursor, &line);
  while (start[0] == '/' && start[1] == '/') {
    cursor = start;
    start = SkipBlanks(SkipLine(), &line);
  }
  const Unit* const end = FindTokenEnd(start);
  token = start;
  cursor = end;
  length = static_cast<int32_t>(end - start);
  return end == start ? nullptr : start;
}

template <class Unit>
const Unit* TokenizerOf<Unit>::ScanUntil(Character stop) {
  const Unit* const start = cursor;
  if (!start) return nullptr;
  const Unit* end = start;
  while (*end != 0 && *end != stop) ++end;
  token = start;
  cursor = end;
  length = static_cast<int32_t>(end - start);
  return *start != 0 ? end : nullptr;
}

template <class Unit>
const Unit* TokenizerOf<Unit>::SkipLine() {
  if (!cursor) return nullptr;
  cursor = SkipBlanks(cursor, &line);
  return ScanUntil('\n');
}

template <class Unit>
bool TokenizerOf<Unit>::Is(const Unit* text, bool match_case) const {
  return token && length && Compare(token, text, length, match_case) == 0;
}

template <>
bool Tokenizer::IsNumber() const {
  return IsDecimalString(token, length) || IsIntegerString(token, length);
}

template <>
void Tokenizer::CopyText(char* to, uint32_t capacity) const {
  const uint32_t size = std::min<uint32_t>(length, capacity - 1);
  std::memcpy(to, token, size);
  to[size] = 0;
}

template struct TokenizerOf<char>;
template struct TokenizerOf<WideUnit>;

namespace {

// Answers with the end of the text, too.
const WideUnit* WideScanTo(WideTokenCursor* at, char16_t stop) {
  at->ScanUntil(stop);
  return at->cursor;
}

}  // namespace

GUEST_ALIAS(0x820EC468, NextToken, Tokenizer::Next);
GUEST_ALIAS(0x820EC1E8, TokenScanUntil, Tokenizer::ScanUntil);
GUEST_ALIAS(0x820EC270, SkipLine, Tokenizer::SkipLine);
GUEST_ALIAS(0x820EC160, TokenIs, Tokenizer::Is);
GUEST_ALIAS(0x821C5FB0, WideNextToken, WideTokenCursor::Next);
GUEST_FUNCTION(0x821C5E58, WideScanTo);
GUEST_ALIAS(0x821C5F60, WideSkipLineComment, WideTokenCursor::SkipLine);
GUEST_ALIAS(0x821C5ED8, WideTokenEquals, WideTokenCursor::Is);
GUEST_ALIAS(0x820EC0A0, TokenCopyText, Tokenizer::CopyText);
GUEST_ALIAS(0x820EC0F8, TokenIsNumber, Tokenizer::IsNumber);

}  // namespace tavrin
