#pragma once

#include <algorithm>
#include <string_view>

namespace tests {

// Buttons are letters in a ring: "Ⓐ Choose  Ⓑ Back". These and other signs stand where the game's
// fonts, which end at 255, have control characters. The letters are LB, RB, LT, RT, START and BACK.
// The dot's place is the game's: it parts the date and the score in a recording's name.
constexpr std::u16string_view kSigns = u"ⒶⒷⓍⓎ⒧⒭ⓁⓇⓈ●⒝✓◆♥♦♣♠";
constexpr char16_t kFirstSign = 0x80;

// The character that stands for one in the game's fonts.
constexpr char16_t InFont(char16_t character) {
  const size_t sign = kSigns.find(character);
  return sign == kSigns.npos ? character : static_cast<char16_t>(kFirstSign + sign);
}
// The keyboard's keys follow all signs, in the order of the buttons. The game shows them in place
// of those while a player uses the keyboard.
constexpr char16_t KeyInFont(char16_t button) {
  return static_cast<char16_t>(InFont(button) + kSigns.size());
}

}  // namespace tests
