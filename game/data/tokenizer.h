#pragma once

#include "game/core/characters.h"
#include "game/core/types.h"

namespace tavrin {

// A place in a text, and the token there: a word of letters, digits, '_' and '-', a number with a
// point, or any other single character. Blanks and lines from "//" on are skipped.
template <class Unit>
struct TokenizerOf {
  using Character = std::conditional_t<sizeof(Unit) == 1, char, char16_t>;

  Ptr<const Unit> cursor;  // what follows the token; null when there is no text
  Ptr<const Unit> token;   // +4: goes on after its length
  Be<int32_t> length;      // 0 at the end of the text
  Be<uint32_t> line = 1;   // +12

  // Moves on by one token. Null at the end of the text.
  const Unit* Next();
  // Takes everything up to a character, or the end, as the token. Null when that is nothing.
  const Unit* ScanUntil(Character stop);
  // The same with the rest of the line.
  const Unit* SkipLine();

  // Whether a text begins with the token.
  bool Is(const Unit* text, bool match_case) const;
  bool IsNumber() const;
  void CopyText(Unit* to, uint32_t capacity) const;
};
using Tokenizer = TokenizerOf<char>;
using WideTokenCursor = TokenizerOf<WideUnit>;
GUEST_SIZE(Tokenizer, 16);

// Wide texts don't have these.
template <>
bool Tokenizer::IsNumber() const;
template <>
void Tokenizer::CopyText(char* to, uint32_t capacity) const;

}  // namespace tavrin
