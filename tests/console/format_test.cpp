#include "console/format.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <cstring>
#include <limits>

#include "game/core/text.h"

namespace console {
namespace {

template <class... A>
std::string Made(const char* format, const A&... arguments) {
  char text[1024];
  const int length = Format(text, format, arguments...);
  return {text, static_cast<size_t>(length)};
}

template <class... A>
std::string MadeWide(const char16_t* format, const A&... arguments) {
  tavrin::WideText<64> text;
  Format(text, tavrin::WideText<64>(format).c_str(), arguments...);
  return text.utf8();
}

template <class... A>
std::string ByHost(const char* format, A... arguments) {
  char text[1024];
  snprintf(text, sizeof text, format, arguments...);
  return text;
}

// Formats that the host's library prints in the same way, except that the console's exponents have
// three digits.
TEST(Format, AgreesWithTheHost) {
  for (const char* flags : {"", "-", "+", " ", "#", "0", "+0", "-#", "0#", "+-"}) {
    for (const char* width : {"", "1", "7", "12"}) {
      for (const char* precision : {"", ".", ".0", ".1", ".3", ".9"}) {
        const auto expect_same = [&](const char* letter, auto value) {
          // Hosts differ on a space before numbers without a sign, and on an octal zero.
          if (*flags == ' ' && letter[strlen(letter) - 1] == 'u') return;
          if (*letter == 'o' && value == decltype(value)()) return;
          const std::string format =
              std::string("<%") + flags + width + precision + letter + "> %d%%";
          std::string expected = ByHost(format.c_str(), value, 5);
          const size_t sign = expected.find_first_of("+-", expected.find_first_of("eE"));
          if (std::is_floating_point_v<decltype(value)> && sign != std::string::npos) {
            if (*width) return;
            expected.insert(sign + 1, "0");
          }
          EXPECT_EQ(Made(format.c_str(), value, 5), expected) << format << " of " << value;
        };
        for (const char* letter : {"d", "i", "u", "o", "x", "X", "hd", "hu", "ld", "lx"}) {
          for (int value : {0, 1, -1, 8, 42, -300, 40000, 65536 + 7, INT32_MAX, INT32_MIN}) {
            if (std::string(letter) == "lx")
              expect_same("lx", int64_t{value} & 0xFFFFFFFF);
            else if (std::string(letter) == "ld")
              expect_same("ld", int64_t{value});
            else
              expect_same(letter, value);
          }
        }
        for (const char* letter : {"lld", "llu", "llx"}) {
          for (int64_t value : {int64_t{0}, int64_t{-1}, INT64_MIN, INT64_MAX, int64_t{1} << 33})
            expect_same(letter, value);
        }
        for (const char* letter : {"f", "g", "G", "e", "E"}) {
          for (double value : {0.0, -0.0, 1.0, -1.5, 0.1, 3.14159265358979, 99.96, 1234.5678, 1e-4,
                               0.99999999, 123456.0})
            expect_same(letter, value);
        }
        if (std::string(flags).find('0') == std::string::npos) {
          for (const char* value : {"", "a", "A long text of words"}) expect_same("s", value);
          expect_same("c", 'x');
        }
      }
    }
  }
}

TEST(Format, HasTheConsolesWays) {
  const struct {
    std::string made, expected;
  } cases[] = {
      {Made("%d", int64_t{5} << 32 | 7), "7"},  // the low 32 bits
      {Made("%I64d %I32d %lld", int64_t{1} << 40, 3, int64_t{-1} << 40),
       "1099511627776 3 -1099511627776"},
      {Made("%g %e", 1e20, -1.5e-7), "1e+020 -1.500000e-007"},
      {Made("%.0f %.0f %.2f %.1f", 0.5, 2.5, 0.125, 9.95), "1 3 0.13 9.9"},
      {Made("%f", 0x1p64), "18446744073709552000.000000"},
      {Made("%f %g", HUGE_VAL, -std::numeric_limits<double>::quiet_NaN()), "1.#INF00 1.#QNAN"},
      {Made("%05s|%-5s|%.2s", "ab", "ab", "abc"), "000ab|ab   |ab"},
      {Made("%s %S", static_cast<const char*>(nullptr), tavrin::WideText<8>(u"wide").c_str()),
       "(null) wide"},
      {Made("%*d|%-*d|%.*f", 4, 7, 4, 7, 1, 0.25), "   7|7   |0.3"},
      {Made("%c", '\xE9'), "\xE9"},
      {MadeWide(u"%s %hs %S%c%d", tavrin::WideText<8>(u"é"), "a", "b", 137, -3), "é a b\u0089-3"},
      {MadeWide(u"%ls %lld", tavrin::WideText<8>(u"Punkte"), int64_t{1} << 33),
       "Punkte 8589934592"},
      {MadeWide(u"%llX", 0xFEDCBA9876543210), "FEDCBA9876543210"},
  };
  for (const auto& [made, expected] : cases) EXPECT_EQ(made, expected);
}

TEST(Format, TakesValuesInGuestMemory) {
  const guest::Be<int16_t> small = -3;
  const guest::Be<float> half = 0.5f;
  guest::Atomic<uint32_t> count = 0xFFFFFFFF;
  EXPECT_EQ(Made("%d %g %u %s", small, half, count, tavrin::Text<8>("text")),
            "-3 0.5 4294967295 text");
}

// Formats are the title's: one that doesn't fit its arguments does no harm.
TEST(Format, SurvivesAnyFormat) {
  EXPECT_EQ(Made("%s %d %f %s", 5), "(null) 0 0.000000 (null)");
  EXPECT_EQ(Made("%d %f", "text", 2), "0 2.000000");
  EXPECT_EQ(Made("100%"), "100");
  EXPECT_EQ(Made("%y%I6"), "y");
  EXPECT_EQ(Made("%.9999f", 1.0).size(), 514u);
  char text[8];
  EXPECT_EQ(Format(text, "%99999d", 1), 7);
  EXPECT_STREQ(text, "       ");
}

TEST(Format, AddsToItsOwnBuffer) {
  char text[8] = "12";
  EXPECT_EQ(Format(text, "%s%d", text, 34), 4);
  EXPECT_STREQ(text, "1234");
  EXPECT_EQ(Format(text, "%s%d", text, 56789), 7);
  EXPECT_STREQ(text, "1234567");
}

}  // namespace
}  // namespace console
