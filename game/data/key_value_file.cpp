#include "game/data/key_value_file.h"

#include <algorithm>

#include "game/core/title.h"

namespace tavrin {
namespace {

// Where the token ends that starts here. A point belongs to it when only digits are around.
const char* FindTokenEnd(const char* text) {
  if (!*text) return text;
  if (IsKeyBreakChar(*text)) return text + 1;
  const char* end = text + (*text == '-');
  while (IsDigitChar(*end)) ++end;
  if (*end == '.') {
    do ++end;
    while (IsDigitChar(*end));
    return end;
  }
  while (!IsKeyBreakChar(*end)) ++end;
  return end;
}

constexpr title::Text kSeparator{0x820021A8};

KeyValueFile* KeyValueFileOpen(void* place, const char* path) {
  return ::new (place) KeyValueFile(path);
}

}  // namespace

const char* NextToken(Tokenizer* tokenizer) {
  if (!tokenizer->cursor) return tokenizer->token;
  const char* start = SkipWhitespace(tokenizer->cursor, &tokenizer->line);
  while (start[0] == '/' && start[1] == '/') {
    tokenizer->cursor = start;
    start = SkipWhitespace(SkipLine(tokenizer), &tokenizer->line);
  }
  const char* const end = FindTokenEnd(start);
  tokenizer->token = start;
  tokenizer->cursor = end;
  tokenizer->length = static_cast<int32_t>(end - start);
  return end == start ? nullptr : start;
}

const char* TokenScanUntil(Tokenizer* tokenizer, char stop) {
  const char* const start = tokenizer->cursor;
  if (!start) return nullptr;
  const char* end = start;
  while (*end && *end != stop) ++end;
  tokenizer->token = start;
  tokenizer->cursor = end;
  tokenizer->length = static_cast<int32_t>(end - start);
  return *start ? end : nullptr;
}

const char* SkipLine(Tokenizer* tokenizer) {
  if (!tokenizer->cursor) return nullptr;
  tokenizer->cursor = SkipWhitespace(tokenizer->cursor, &tokenizer->line);
  return TokenScanUntil(tokenizer, '\n');
}

bool TokenIs(const Tokenizer* tokenizer, const char* text, bool match_case) {
  const char* const token = tokenizer->token;
  const int32_t length = tokenizer->length;
  if (!token || !length) return false;
  return (match_case ? std::strncmp(token, text, length)
                     : console::CompareNoCase(token, text, length)) == 0;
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

KeyValueFile::KeyValueFile(const char* to_read) : path(to_read) {
  if (!Open(path.c_str())) return;
  text = static_cast<char*>(TrackedNew(kCapacity + 1));
  if (text) {
    capacity = kCapacity;
    text[Read(text, kCapacity)] = 0;
    if (GetSize() > kCapacity)
      guest::LogWarning("%s is cut after %u bytes", path.c_str(), kCapacity);
    tokenizer.cursor = tokenizer.token = text.get();
    NextToken(&tokenizer);
  }
  Close();
}

KeyValueFile::~KeyValueFile() {
  TrackedDelete(text);
  text = nullptr;
}

void KeyValueFile::Advance() {
  if (!NextToken(&tokenizer)) at_end = true;
}
void KeyValueFile::Skip(const char* token) {
  if (!IsAt(token)) Report(token);
  Advance();
}
void KeyValueFile::Report(const char* expected) const {
  const int length = std::min<int>(tokenizer.length, 40);
  guest::LogWarning("%s, line %u: %s expected, not %.*s", path.c_str(), +tokenizer.line, expected,
                    length ? length : 7, length ? tokenizer.token.get() : "the end");
}
bool KeyValueFile::Refuse(const char* expected) {
  Report(expected);
  at_end = true;
  return false;
}

bool MatchKey(KeyValueFile* file, const char* key) {
  if (!TokenIs(&file->tokenizer, key, true)) return false;
  file->Advance();
  file->Skip(kSeparator);
  return true;
}

GUEST_FUNCTION(0x820ECA08, KeyValueFileOpen);
GUEST_ALIAS(0x820EBF70, KeyValueFileDestroy, guest::Destruct<KeyValueFile>);
GUEST_FUNCTION(0x820EC468, NextToken);
GUEST_FUNCTION(0x820EC160, TokenIs);
GUEST_FUNCTION(0x820EC1E8, TokenScanUntil);
GUEST_FUNCTION(0x820EC270, SkipLine);
GUEST_FUNCTION(0x820EC0A0, TokenCopyText);
GUEST_FUNCTION(0x820ECB58, MatchKey);
GUEST_FUNCTION(0x820EC0F8, TokenIsNumber);

}  // namespace tavrin
