#pragma once

#include "console/text.h"

// Questions about single characters, for readers of text files and makers of names. Only ASCII
// letters count as letters. Some have a twin for 16-bit units.
namespace tavrin {

using console::ToLower;
using console::WideUnit;

void ToLowerInPlace(char* text);

// Replaces every separator of a path by '/' or '\', and removes doubled ones.
void NormalizePathSeparators(char* path, bool forward);
// Lower case with single backslashes: the form in which names and paths are compared.
void NormalizePath(char* path);

// Finds a pattern without regard to case. The text must be longer than the pattern.
const char* StrStrNoCase(const char* text, const char* pattern);

constexpr bool IsDigitChar(char c) { return c >= '0' && c <= '9'; }
// False for the characters of a key: letters, digits, '_' and '-'.
bool IsKeyBreakChar(char c);

// The first character that isn't white space. Line ends are added to the counter, if there is one.
const char* SkipWhitespace(const char* text, guest::Be<uint32_t>* lines = nullptr);
const WideUnit* SkipWhitespaceW(const WideUnit* text, guest::Be<uint32_t>* lines = nullptr);

// Whether the first `length` characters are digits, perhaps after a minus sign. True for none.
bool IsIntegerString(const char* text, int32_t length);
bool IsIntegerStringW(const WideUnit* text, int32_t length);
// The same with one point among them.
bool IsDecimalString(const char* text, int32_t length);
bool IsDecimalStringW(const WideUnit* text, int32_t length);

}  // namespace tavrin
