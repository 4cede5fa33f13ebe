#include "game/scene/definition.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "game/scene/text_popup.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

struct Definitions : testing::Test {
  Definitions() { RegisterDefinitionTypes(); }

  // Makes files that are written from now on newer than all checks so far.
  void Write(const char* name, std::string_view text) {
    folder.Write(name, text);
    std::filesystem::last_write_time(folder.path / name,
                                     std::filesystem::file_time_type::clock::now() + age);
    age += std::chrono::hours(1);
  }

  tests::GameFolder folder;
  std::chrono::hours age{0};
};

TEST_F(Definitions, AreOfTheClassThatTheirFolderNames) {
  EXPECT_FALSE(FindDefinition("data/popup/hello.def"));
  folder.Write("data/popup/hello.def", "start_size = 3 lifetime = 2 popup_text = \"hello\"");
  folder.Write("data/unknown/hello.def", "");
  folder.Write("hello.def", "");
  const auto popup = FindDefinition("data/popup/hello.def");
  ASSERT_TRUE(popup) << "also when it was missing before";
  EXPECT_EQ(FindDefinition("DATA\\\\Popup\\hello.def"), popup);
  EXPECT_EQ(popup->lifetime, 2);
  EXPECT_EQ(static_cast<TextPopupDefinition*>(popup.get())->start_size, 3);
  EXPECT_FALSE(FindDefinition("data/unknown/hello.def"));
  EXPECT_FALSE(FindDefinition("hello.def"));
  EXPECT_FALSE(FindDefinition(std::string(259, 'x').c_str()));
}

TEST_F(Definitions, ReadTheirFilesAgainInPlace) {
  Write("data/objects/child.def", "lifetime = 1");
  Write("data/objects/a.def", R"(lifetime = 1
      children = { 0 = { definition = "data/objects/child.def" offset = (1 0 0) } })");
  const auto a = FindDefinition("data/objects/a.def"),
             child = FindDefinition("data/objects/child.def");
  ReloadChangedDefinitions();  // notes the time
  Write("data/objects/child.def", "lifetime = 5");
  ReloadChangedDefinitions();
  EXPECT_EQ(child->lifetime, 5);
  Write("data/objects/a.def", "unit_scale = 1");
  ReloadChangedDefinitions();
  EXPECT_TRUE(a->unit_scale);
  EXPECT_EQ(a->lifetime, 1) << "what the file doesn't name stays";
  ASSERT_EQ(a->child_entries.size(), 1u);
  EXPECT_EQ(a->child_entries[0].definition, child);
}

// Their objects would never stop spawning.
TEST_F(Definitions, AreNotTheirOwnChildren) {
  constexpr const char* kNames[] = {"data/objects/a.def", "data/objects/b.def"};
  Write(kNames[0], R"(children = { 0 = { definition = "data/objects/b.def" } })");
  Write(kNames[1], R"(children = { 0 = { definition = "data/objects/a.def" }
                                   1 = { definition = "data/objects/b.def" } })");
  const auto a = FindDefinition(kNames[0]), b = FindDefinition(kNames[1]);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(a->child_entries[0].definition, b);
    EXPECT_FALSE(b->child_entries[0].definition || b->child_entries[1].definition);
    b->PostLoad();  // as after a change
  }
}

}  // namespace
}  // namespace tavrin
