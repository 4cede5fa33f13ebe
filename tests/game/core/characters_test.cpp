#include "game/core/characters.h"

#include <gtest/gtest.h>

#include "game/core/string_holder.h"
#include "game/core/text.h"

namespace tavrin {
namespace {

TEST(Characters, PathsGetOneForm) {
  const struct {
    const char *path, *backward, *forward, *normal;
  } cases[] = {
      {"Data/Foo.TXT", "Data\\Foo.TXT", "Data/Foo.TXT", "data\\foo.txt"},
      {"a//b\\\\\\/c/", "a\\b\\c\\", "a/b/c/", "a\\b\\c\\"},
      {"\\\\x", "\\x", "/x", "\\x"},
      {"", "", "", ""},
  };
  for (const auto& c : cases) {
    Text<32> backward = c.path, forward = c.path, normal = c.path;
    NormalizePathSeparators(backward.data(), false);
    NormalizePathSeparators(forward.data(), true);
    NormalizePath(normal.data());
    EXPECT_EQ(backward, c.backward);
    EXPECT_EQ(forward, c.forward);
    EXPECT_EQ(normal, c.normal);
  }
}

TEST(Characters, FindsAPatternInLongerText) {
  const char* const text = "the Card table";
  EXPECT_EQ(StrStrNoCase(text, "cARD"), text + 4);
  EXPECT_EQ(StrStrNoCase(text, "TABLE"), text + 9);
  for (const char* absent : {"tables", "", "x", text})
    EXPECT_EQ(StrStrNoCase(text, absent), nullptr);
}

TEST(Characters, TellsNumbersApart) {
  const struct {
    const char* text;
    bool integer, decimal;
  } cases[] = {{"12", true, false},  {"-12", true, false},    {"1.5", false, true},
               {"-.5", false, true}, {"-", true, false},      {"", true, false},
               {".", false, true},   {"1.2.3", false, false}, {"12a", false, false},
               {"--1", false, false}};
  for (const auto& c : cases) {
    const int32_t length = static_cast<int32_t>(std::strlen(c.text));
    EXPECT_EQ(IsIntegerString(c.text, length), c.integer) << c.text;
    EXPECT_EQ(IsDecimalString(c.text, length), c.decimal) << c.text;
    const WideText<8> wide(ToUtf16(c.text));
    EXPECT_EQ(IsIntegerStringW(wide.c_str(), length), c.integer) << c.text;
    EXPECT_EQ(IsDecimalStringW(wide.c_str(), length), c.decimal) << c.text;
  }
}

TEST(Characters, SkipsSpaceAndCountsLines) {
  guest::Be<uint32_t> lines = 3;
  EXPECT_STREQ(SkipWhitespace(" \n\t\r\nx y", &lines), "x y");
  EXPECT_EQ(lines, 5u);
  const WideText<8> wide(u"\u0120\u010A\nx");  // only low bytes tell what space is
  EXPECT_EQ(SkipWhitespaceW(wide.c_str(), &lines), wide.c_str() + 3);
  EXPECT_EQ(lines, 6u);
}

TEST(StringHolder, KeepsANormalCopy) {
  StringHolder holder;
  EXPECT_STREQ(holder.name(), "");
  StringHolderSet(&holder, "Data//Cards/Ace.TEX");
  EXPECT_STREQ(holder.name(), "data\\cards\\ace.tex");
  const char* const held = holder.name();
  StringHolderSet(&holder, held);
  EXPECT_EQ(holder.name(), held);
  StringHolderSet(&holder, held + 5);  // a part of its own text
  EXPECT_STREQ(holder.name(), "cards\\ace.tex");
  StringHolderSet(&holder, nullptr);
  EXPECT_STREQ(holder.name(), "");
}

}  // namespace
}  // namespace tavrin
