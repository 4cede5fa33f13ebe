#include "console/text.h"

#include <gtest/gtest.h>

#include <cmath>

#include "game/core/text.h"

namespace console {
namespace {

TEST(ConsoleText, ComparesWithoutCase) {
  EXPECT_EQ(CompareNoCase("Data\\A.txt", "data\\a.TXT"), 0);
  EXPECT_LT(CompareNoCase("a_b", "AZ"), 0) << "an underscore comes before small letters";
  EXPECT_LT(CompareNoCase("ab", "ABC"), 0);
  EXPECT_LT(CompareNoCase("z", "\xE4"), 0) << "bytes are unsigned";
  EXPECT_NE(CompareNoCase("\xC4", "\xE4"), 0) << "only A to Z fold";
  EXPECT_EQ(CompareNoCase("0xFF", "0X", 2), 0);
  const tavrin::WideText<8> upper(u"MENU Ä"), lower(u"menu ä");
  EXPECT_EQ(WideCompareNoCase(upper.c_str(), lower.c_str(), 5), 0);
  EXPECT_LT(WideCompareNoCase(upper.c_str(), lower.c_str(), 6), 0);
  EXPECT_LT(WideCompare(upper.c_str(), lower.c_str()), 0);
}

TEST(ConsoleText, ReadsNumbers) {
  const struct {
    const char* text;
    int32_t integer;
    double real;
    uint32_t decimal, hexadecimal;
  } cases[] = {
      {" \t12abc", 12, 12, 12, 0x12ABC},
      {"-7.5e3]", -7, -7500, 0xFFFFFFF9, 0xFFFFFFF9},
      {"0x1F", 0, 0, 0, 0x1F},
      {"99999999999", INT32_MAX, 99999999999, 0xFFFFFFFF, 0xFFFFFFFF},
      {"-99999999999", INT32_MIN, -99999999999, 0xFFFFFFFF, 0xFFFFFFFF},
      {"+.5", 0, 0.5, 0, 0},
      {"1e999", 1, HUGE_VAL, 1, 0x1E999},
      {"1e-999", 1, 0, 1, 0x1E},
      {"inf", 0, 0, 0, 0},
      {"", 0, 0, 0, 0},
      {"- 1", 0, 0, 0, 0},
  };
  for (const auto& row : cases) {
    EXPECT_EQ(ToInteger(row.text), row.integer) << row.text;
    EXPECT_EQ(ToDouble(row.text), row.real) << row.text;
    EXPECT_EQ(ToUnsigned(row.text), row.decimal) << row.text;
    EXPECT_EQ(ToUnsigned(row.text, 16), row.hexadecimal) << row.text;
  }
  guest::Be<uint32_t> number;
  EXPECT_TRUE(ScanNumber("80FF0010]", "%x", &number));
  EXPECT_EQ(number, 0x80FF0010);
  EXPECT_FALSE(ScanNumber("red", "%x", &number));
  EXPECT_EQ(number, 0x80FF0010);
}

TEST(ConsoleText, CopiesWithinBounds) {
  char text[4];
  EXPECT_TRUE(CopyIfFits(text, sizeof text, "abc"));
  EXPECT_STREQ(text, "abc");
  EXPECT_FALSE(CopyIfFits(text, sizeof text, "abcd"));
  EXPECT_STREQ(text, "");
  tavrin::WideText<6> wide;
  WideCopy(wide.data(), 6, tavrin::WideText<8>(u"one").c_str());
  WideAppend(wide.data(), 6, tavrin::WideText<8>(u" two").c_str());
  EXPECT_EQ(wide.utf8(), "one t");
}

}  // namespace
}  // namespace console
