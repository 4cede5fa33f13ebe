#include "game/core/number_text.h"

#include <string>

#include "console/system.h"
#include "console/text.h"
#include "game/core/title.h"
#include "guest/function.h"

namespace tavrin {
namespace {

constexpr title::Text kMinus{0x8202FF4C}, kPoint{0x8202F9FC}, kComma{0x8202FF48};
constexpr title::WideText kWideMinus{0x8202FF64}, kWidePoint{0x8202FF5C}, kWideComma{0x8202FF60};

bool IsEuropean() {
  switch (console::GetSystemLanguage()) {
    case console::Language::kGerman:
    case console::Language::kFrench:
    case console::Language::kSpanish:
    case console::Language::kItalian:
    case console::Language::kPortuguese:
      return true;
    default:
      return false;
  }
}

template <class Unit>
Unit* Append(Unit* to, const Unit* text) {
  while (*text != 0) *to++ = *text++;
  return to;
}

template <class Unit>
void Write(int32_t number, Unit* text, const Unit* minus, const Unit* separator) {
  if (number < 0) text = Append(text, minus);
  char digits[10];  // in reverse
  int count = 0;
  for (uint32_t rest = number < 0 ? 0u - number : number; rest || !count; rest /= 10)
    digits[count++] = static_cast<char>('0' + rest % 10);
  while (count) {
    *text++ = digits[--count];
    if (count && count % 3 == 0) text = Append(text, separator);
  }
  *text = 0;
}

}  // namespace

void FormatNumberForRegion(int32_t number, char* text) {
  Write<char>(number, text, kMinus, IsEuropean() ? kPoint : kComma);
}
void FormatNumberForRegionW(int32_t number, WideUnit* text) {
  Write<WideUnit>(number, text, kWideMinus, IsEuropean() ? kWidePoint : kWideComma);
}

double ReadNumberToken(const char* text) {
  const char* const start = SkipWhitespace(text);
  const char* end = start + (*start == '-');
  for (bool point = false; IsDigitChar(*end) || (*end == '.' && !point); ++end)
    point |= *end == '.';
  return console::ToDouble(std::string(start, end).c_str());
}

GUEST_FUNCTION(0x822182D8, ReadNumberToken);
GUEST_FUNCTION(0x82219930, FormatNumberForRegion);
GUEST_FUNCTION(0x82219B40, FormatNumberForRegionW);

}  // namespace tavrin
