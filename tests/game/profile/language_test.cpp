#include "game/profile/language.h"

#include <gtest/gtest.h>

#include "game/data/string_table.h"
#include "runtime/flags.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

TEST(Languages, OfACopyForOtherCountriesAreShown) {
  tests::GameFolder folder;
  const char text[] = "\xFF\xFEg\0o\0{\0L\0o\0s\0}";
  folder.Write("data/strings/de.txt", {text, sizeof text});
  kiv::cvar::SetFlagByName("language", "fr");
  LoadLocalizedResources();
  kiv::cvar::SetFlagByName("language", "");
  ASSERT_TRUE(GetLanguageTexts());
  EXPECT_TRUE(GetLanguageTexts()->Find("go"));
}

}  // namespace
}  // namespace tavrin
