#include "game/data/string_table.h"

#include <gtest/gtest.h>

#include "game/core/text.h"
#include "game/engine/resource_cache.h"
#include "runtime/flags.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

struct StringTables : testing::Test {
  tests::GameFolder folder;

  // The file begins with a byte-order mark, in either order.
  RefPtr<StringTable> Load(const std::string& text, bool little = true) {
    std::string bytes;
    for (const char16_t unit : u'\uFEFF' + ToUtf16(text)) {
      const char high = static_cast<char>(unit >> 8), low = static_cast<char>(unit);
      bytes.append(little ? std::string{low, high} : std::string{high, low});
    }
    folder.Write("data/texts.txt", bytes);
    const RefPtr<StringTable> table = new StringTable;
    table->SetFileName("data\\texts.txt");
    table->Load(true);
    return table;
  }
  static std::string Find(const RefPtr<StringTable>& table, const char* key) {
    const WideUnit* const text = table->Find(key);
    return text ? ToUtf8(text) : "none";
  }
};

TEST_F(StringTables, AnswerTextsByKey) {
  const char* const text =
      "play {Play} // a comment {\n"
      "two-lines { One\r\n  two }\n"
      "1.5 {a // b = \"c\"}\n"
      "play {Twice}\n"
      "road {Straße ♥}";
  for (const bool little : {true, false}) {
    const auto table = Load(text, little);
    EXPECT_EQ(Find(table, "play"), "Play") << "the first one counts";
    EXPECT_EQ(Find(table, "two-lines"), " One\r\n  two ");
    EXPECT_EQ(Find(table, "1.5"), "a // b = \"c\"");
    EXPECT_EQ(Find(table, "road"), "Straße ♥");
    EXPECT_EQ(Find(table, "Play"), "none");
    EXPECT_EQ(Find(table, std::string(1000, 'a').c_str()), "none");
  }
}

TEST_F(StringTables, EndAtWhatIsNoEntry) {
  const std::pair<const char*, const char*> cases[] = {
      {"a {A} b B} c {C}", "A none none"},
      {"a {A} b {B", "A none none"},
      {"a {A} b {} c {C", "A  none"},
      {"", "none none none"},
  };
  for (const auto& [text, found] : cases) {
    const auto table = Load(text);
    EXPECT_EQ(Find(table, "a") + " " + Find(table, "b") + " " + Find(table, "c"), found) << text;
  }
}

TEST_F(StringTables, KeepWhatIsOnTheScreenWhenTheyAreLoadedAgain) {
  const auto table = Load("a {Old}");
  const WideUnit* const old = table->Find("a");
  folder.Write("data/texts.txt", std::string("\xFF\xFE"
                                             "a\0{\0N\0}\0",
                                             10));
  table->Load(true);
  EXPECT_EQ(ToUtf8(old), "Old");
  EXPECT_EQ(Find(table, "a"), "N");
}

TEST(FilesForALanguage, AreFoundBeforeTheOthers) {
  tests::GameFolder folder;
  folder.Write("data/menus/de/main.mnu", "");
  const char* const format = "data\\menus\\%s\\%s";
  kiv::cvar::SetFlagByName("language", "de");
  EXPECT_EQ(PathForLanguage(format, "data/menus/Main.mnu"), "data\\menus\\de\\main.mnu");
  EXPECT_EQ(PathForLanguage(format, "data/menus/Other.mnu"), "data/menus/Other.mnu");
  kiv::cvar::SetFlagByName("language", "en");
  EXPECT_EQ(PathForLanguage(format, "data/menus/Main.mnu"), "data/menus/Main.mnu");
}

}  // namespace
}  // namespace tavrin
