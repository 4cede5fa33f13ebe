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
const Unit* NextToken(TokenizerOf<Unit>* tokenizer) {
  if (!tokenizer->cursor) return tokenizer->token;
  const Unit* start = SkipBlanks(tokenizer->cursor, &tokenizer->line);
  while (start[0] == '/' && start[1] == '/') {
    tokenizer->cursor = start;
    start = SkipBlanks(SkipLine(tokenizer), &tokenizer->line);
  }
  const Unit* const end = FindTokenEnd(start);
  tokenizer->token = start;
  tokenizer->cursor = end;
  tokenizer->length = static_cast<int32_t>(end - start);
  return end == start ? nullptr : start;
}

template <class Unit>
const Unit* TokenScanUntil(TokenizerOf<Unit>* tokenizer, char stop) {
  const Unit* const start = tokenizer->cursor;
  if (!start) return nullptr;
  const Unit* end = start;
  while (*end != 0 && *end != stop) ++end;
  tokenizer->token = start;
  tokenizer->cursor = end;
  tokenizer->length = static_cast<int32_t>(end - start);
  return *start != 0 ? end : nullptr;
}

template <class Unit>
const Unit* SkipLine(TokenizerOf<Unit>* tokenizer) {
  if (!tokenizer->cursor) return nullptr;
  tokenizer->cursor = SkipBlanks(tokenizer->cursor, &tokenizer->line);
  return TokenScanUntil(tokenizer, '\n');
}

template <class Unit>
bool TokenIs(const TokenizerOf<Unit>* tokenizer, const std::type_identity_t<Unit>* text,
             bool match_case) {
  const Unit* const token = tokenizer->token;
  const int32_t length = tokenizer->length;
  return token && length && Compare(token, text, length, match_case) == 0;
}

bool TokenIsNumber(const Tokenizer* tokenizer) {
  const char* const token = tokenizer->token;
  return IsDecimalString(token, tokenizer->length) || IsIntegerString(token, tokenizer->length);
}

void TokenCopyText(const Tokenizer* tokenizer, char* to, uint32_t capacity) {
  const uint32_t length = std::min<uint32_t>(tokenizer->length, capacity - 1);
  std::memcpy(to, tokenizer->token, length);
  to[length] = 0;
}

template const char* NextToken(Tokenizer*);
template const char* TokenScanUntil(Tokenizer*, char);
template const char* SkipLine(Tokenizer*);
template bool TokenIs(const Tokenizer*, const char*, bool);
template const WideUnit* NextToken(WideTokenCursor*);
template const WideUnit* TokenScanUntil(WideTokenCursor*, char);
template const WideUnit* SkipLine(WideTokenCursor*);
template bool TokenIs(const WideTokenCursor*, const WideUnit*, bool);

GUEST_ALIAS(0x820EC468, NextToken, NextToken<char>);
GUEST_ALIAS(0x820EC1E8, TokenScanUntil, TokenScanUntil<char>);
GUEST_ALIAS(0x820EC270, SkipLine, SkipLine<char>);
GUEST_ALIAS(0x820EC160, TokenIs, TokenIs<char>);
GUEST_ALIAS(0x821C5FB0, WideNextToken, NextToken<WideUnit>);
GUEST_ALIAS(0x821C5E58, WideScanTo, TokenScanUntil<WideUnit>);
GUEST_ALIAS(0x821C5F60, WideSkipLineComment, SkipLine<WideUnit>);
GUEST_ALIAS(0x821C5ED8, WideTokenEquals, TokenIs<WideUnit>);
GUEST_FUNCTION(0x820EC0A0, TokenCopyText);
GUEST_FUNCTION(0x820EC0F8, TokenIsNumber);

}  // namespace tavrin
