#pragma once

#include <cstddef>

#include "guest/scalar.h"

// The C library's text functions where the host's would give something else: letter case is that of
// A to Z whatever the host's language, and long means 32 bits. For the others, such as strlen and
// strchr, use the host's.
namespace console {

constexpr char ToLower(char c) {  // tolower
  return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}

// stricmp, strnicmp: negative, 0 or positive. Bytes above 127 come after the others. File lists,
// packages and tuning values are sorted and searched in this order.
int CompareNoCase(const char* a, const char* b);
int CompareNoCase(const char* a, const char* b, size_t count);

// atoi, atof, strtoul: the number at the start of a text, after blanks; 0 if there is none. A
// number that is too large gives the largest.
int32_t ToInteger(const char* text);
double ToDouble(const char* text);
uint32_t ToUnsigned(const char* text, int base = 10);  // 10 or 16, then also after "0x"

// sscanf with a format of one whole number, such as "%x". False when the text has none.
bool ScanNumber(const char* text, const char* format, guest::Be<uint32_t>* number);

// Text in 16-bit units.
using WideUnit = guest::Be<char16_t>;

// Units up to the zero at the end.
inline size_t WideLength(const WideUnit* text) {  // wcslen
  size_t length = 0;
  while (text[length] != u'\0') ++length;
  return length;
}

// wcscmp, wcsncmp: by unit. WideCompareNoCase takes A to Z for a to z.
int WideCompare(const WideUnit* a, const WideUnit* b);
int WideCompare(const WideUnit* a, const WideUnit* b, size_t count);
int WideCompareNoCase(const WideUnit* a, const WideUnit* b, size_t count);

// wcscpy, wcscat. The console's had no size; here, text that doesn't fit is cut.
void WideCopy(WideUnit* to, size_t size, const WideUnit* text);
void WideAppend(WideUnit* to, size_t size, const WideUnit* text);

// strcpy_s, wcscpy_s: for a text that doesn't fit, they store an empty one and return false.
bool CopyIfFits(char* to, size_t size, const char* text);
bool CopyIfFits(WideUnit* to, size_t size, const WideUnit* text);

}  // namespace console
