#include "game/core/text.h"

#include <gtest/gtest.h>

#include "game/core/string.h"

namespace tavrin {
namespace {

TEST(Text, CutsWhatDoesNotFit) {
  Text<8> text = "seven..";
  EXPECT_EQ(text, "seven..");
  text = "eight...";
  EXPECT_EQ(text, "eight..");
  text = text.c_str() + 2;  // its own bytes
  EXPECT_EQ(text, "ght..");
  text = nullptr;
  EXPECT_TRUE(text.empty());

  WideText<4> wide = u"abcd";
  EXPECT_EQ(wide.utf8(), "abc");
  wide = wide.c_str() + 1;
  EXPECT_EQ(wide.utf8(), "bc");
  wide = "a\xE9zz";
  EXPECT_EQ(wide.utf8(), "a\uFFE9z");
  wide = wide.c_str() + 3;
  EXPECT_TRUE(wide.empty());
}

TEST(Text, ConvertsBetweenTheUnits) {
  const std::string_view cases[] = {"", "ace", "Äß€", "♠ \U0001F0A1"};
  for (std::string_view text : cases) {
    const std::u16string wide = ToUtf16(text);
    WideText<32> units = wide.c_str();
    EXPECT_EQ(units.utf8(), text);
  }
  // Broken input becomes the replacement character.
  for (std::string_view text : {"\x80", "\xC3", "\xC0\xAF", "\xED\xA0\x80", "\xF8"})
    EXPECT_EQ(ToUtf16(text)[0], u'\xFFFD') << testing::PrintToString(text);
  WideText<4> half = u"\xD800x";
  EXPECT_EQ(half.utf8(), "\uFFFDx");
}

TEST(String, HoldsShortAndLongText) {
  const String empty, inside("fifteen letters"), outside("sixteen letters!");
  String copy = outside;
  EXPECT_EQ(copy, "sixteen letters!");
  copy = inside;
  EXPECT_EQ(copy, "fifteen letters");
  copy = copy;
  EXPECT_EQ(copy, inside);
  EXPECT_EQ(empty, "");
  EXPECT_TRUE(inside < outside.c_str());
}

}  // namespace
}  // namespace tavrin
