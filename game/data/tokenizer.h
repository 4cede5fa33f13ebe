#pragma once

#include "game/core/characters.h"
#include "game/core/types.h"

namespace tavrin {

// A place in a text, and the token there: a word of letters, digits, '_' and '-', a number with a
// point, or any other single character. Blanks and lines from "//" on are skipped.
template <class Unit>
struct TokenizerOf {
  Ptr<const Unit> cursor;  // what follows the token; null when there is no text
  Ptr<const Unit> token;   // +4: goes on after its length
  Be<int32_t> length;      // 0 at the end of the text
  Be<uint32_t> line = 1;   // +12
};
using Tokenizer = TokenizerOf<char>;
using WideTokenCursor = TokenizerOf<WideUnit>;
GUEST_SIZE(Tokenizer, 16);

// Moves on by one token. Null at the end of the text.
template <class Unit>
const Unit* NextToken(TokenizerOf<Unit>* tokenizer);
// Takes everything up to a character, or the end, as the token. Null when that is nothing.
template <class Unit>
const Unit* TokenScanUntil(TokenizerOf<Unit>* tokenizer, char stop);
// The same with the rest of the line.
template <class Unit>
const Unit* SkipLine(TokenizerOf<Unit>* tokenizer);

// Whether a text begins with the token.
template <class Unit>
bool TokenIs(const TokenizerOf<Unit>* tokenizer, const std::type_identity_t<Unit>* text,
             bool match_case);
bool TokenIsNumber(const Tokenizer* tokenizer);
void TokenCopyText(const Tokenizer* tokenizer, char* to, uint32_t capacity);

}  // namespace tavrin
