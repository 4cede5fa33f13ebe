#include <gtest/gtest.h>

#include "game/data/key_value_fields.h"
#include "game/data/theme_record.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

struct KeyValues : testing::Test {
  tests::GameFolder folder;

  // Reads a text of the game. It stays open until the next one.
  KeyValueFile* Open(std::string_view text) {
    folder.Write("data/test.cfg", text);
    file.reset();
    file.reset(new (TrackedNew(sizeof(KeyValueFile))) KeyValueFile("data\\test.cfg"));
    return file.get();
  }
  std::string Token() const {
    return {file->tokenizer.token.get(), static_cast<size_t>(+file->tokenizer.length)};
  }

  struct Delete {
    void operator()(KeyValueFile* file) const {
      file->~KeyValueFile();
      TrackedDelete(file);
    }
  };
  std::unique_ptr<KeyValueFile, Delete> file;
};

TEST_F(KeyValues, AreSplitIntoTokens) {
  const std::pair<const char*, const char*> cases[] = {
      {"12.5 12. -3.5 .5", "12.5|12.|-3.5|.|5"},
      {"1.2.3 1.5e3 x1.5 abc.def", "1.2|.|3|1.5|e3|x1|.|5|abc|.|def"},
      {"12a a-b_c 5-3 --5 -.5 -", "12a|a-b_c|5-3|--5|-.5|-"},
      {"a//b c\nd // e", "a|d"},
      {"a/b /", "a|/|b|/"},
      {"\xC3\xA4 {=}", "\xC3|\xA4|{|=|}"},
      {"\f", "\f"},
      {" \t\r\n// nothing", ""},
      {"", ""},
  };
  for (const auto& [text, tokens] : cases) {
    std::string found;
    for (Open(text); file->tokenizer.length != 0; file->tokenizer.Next())
      found.append(found.empty() ? "" : "|").append(Token());
    EXPECT_EQ(found, tokens);
    EXPECT_FALSE(file->at_end);
  }
}

TEST_F(KeyValues, CountLines) {
  Open("a // b\r\n\n c");
  file->tokenizer.Next();
  EXPECT_EQ(file->tokenizer.line, 3u);
}

TEST_F(KeyValues, AreCutWhenTheyAreTooLong) {
  const std::string blanks(KeyValueFile::kCapacity - 3, ' ');
  EXPECT_EQ((Open(blanks + "abc"), Token()), "abc");
  EXPECT_EQ((Open(blanks + "abcd"), Token()), "abc");
}

TEST_F(KeyValues, OfAMissingFileAreNone) {
  const KeyValueFile missing("data\\absent.cfg");
  Be<float> value = 5;
  EXPECT_FALSE(ReadValue(const_cast<KeyValueFile*>(&missing), "a", &value));
  EXPECT_FALSE(ReadValue(const_cast<KeyValueFile*>(&missing), nullptr, &value));
  EXPECT_EQ(value, 5);
  EXPECT_FALSE(missing.at_end);
}

// Reads the key a, and writes the value, whether it was read, and what comes next.
template <class T>
std::string Read(KeyValueFile* file, T start) {
  const bool read = ReadValue(file, "a", &start);
  std::ostringstream text;
  if constexpr (requires { start.c_str(); })
    text << start.c_str();
  else
    text << start;
  text << (read ? " read, " : " not read, ")
       << (file->at_end ? "end" : file->tokenizer.token.get());
  return text.str();
}

TEST_F(KeyValues, OfOneNumber) {
  const Be<int32_t> whole = 7;
  EXPECT_EQ(Read(Open("a = -12 b"), whole), "-12 read, b");
  EXPECT_EQ(Read(Open("a = 5"), whole), "5 read, end");
  EXPECT_EQ(Read(Open("a = - b"), whole), "0 read, b");
  EXPECT_EQ(Read(Open("a ="), whole), "0 read, end");
  EXPECT_EQ(Read(Open("a 1 2 b"), whole), "2 read, b") << "something else for a separator";
  EXPECT_EQ(Read(Open("A = 1"), whole), "7 not read, A = 1");
  EXPECT_EQ(Read(Open("ab = 1"), whole), "7 not read, ab = 1");
  for (const char* text : {"a = 12.5 b", "a = 1e3 b", "a = x b"})
    EXPECT_EQ(Read(Open(text), whole), "7 not read, end");

  const Be<uint32_t> number = 7u;
  EXPECT_EQ(Read(Open("a = 0X1f b"), number), "31 read, b");
  EXPECT_EQ(Read(Open("a = 012 b"), number), "12 read, b");
  EXPECT_EQ(Read(Open("a = x b"), number), "0 read, b");

  const Be<float> real = 7;
  EXPECT_EQ(Read(Open("a = -2.5 b"), real), "-2.5 read, b");
  EXPECT_EQ(Read(Open("a = 1.5e3 b"), real), "1500 read, e3 b");
  EXPECT_EQ(Read(Open("a = x b"), real), "7 not read, end");

  const Be<bool> yes = true, no = false;
  EXPECT_EQ(Read(Open("a = FALSE b"), yes), "0 read, b");
  EXPECT_EQ(Read(Open("a = n b"), yes), "0 read, b");
  EXPECT_EQ(Read(Open("a = 0 b"), no), "1 read, b");
}

TEST_F(KeyValues, OfText) {
  const Text<6> text = "old";
  EXPECT_EQ(Read(Open("a = \"b // c\" d"), text), "b //  read, d") << "cut";
  EXPECT_EQ(Read(Open("a = \"\" d"), text), " read, d");
  EXPECT_EQ(Read(Open("a = \" b"), text), " b read, end");
  EXPECT_EQ(Read(Open("a"), text), " read, end");
}

TEST_F(KeyValues, OfVectors) {
  Vector3 vector{7, 7, 7};
  EXPECT_TRUE(ReadValue(Open("a = (1 -2.5 3) b"), "a", &vector));
  EXPECT_EQ(Float3(vector), (Float3{1, -2.5f, 3}));
  EXPECT_EQ(Token(), "b");
  EXPECT_TRUE(ReadValue(Open("a = 4 5 6 b"), "a", &vector));
  EXPECT_EQ(Float3(vector), (Float3{1, -2.5f, 3}));
  EXPECT_TRUE(file->at_end);
}

std::string Join(const Vector<PathBuffer>& list) {
  std::string all;
  for (const PathBuffer& text : list) all.append(text).append(" ");
  return all;
}

TEST_F(KeyValues, OfLists) {
  const struct {
    const char* text;
    bool whole;
    const char *list, *next;
  } cases[] = {
      {"a = { 0 = \"x\" 1 = \"y\" 2 = \"z\" } b", true, "x y z ", "b"},
      {"a = { 0 = \"x\" 1 = \"y\" 3 = \"z\" } b", false, "x y ", "3"},
      {"a = { } b", false, "", "}"},
      {"a = { 0 = \"x\" }", true, "x ", ""},
      {"a = { 0 = \"x\"", false, "x ", ""},
      {"b = 1", false, "old ", "b"},
  };
  for (const auto& expected : cases) {
    Vector<PathBuffer> list;
    list.push_back("old");
    EXPECT_EQ(ReadValue(Open(expected.text), "a", &list), expected.whole) << expected.text;
    EXPECT_EQ(Join(list), expected.list);
    EXPECT_EQ(Token(), expected.next);
  }
}

TEST_F(KeyValues, OfBlocksMayStandInAnyOrder) {
  Vector<LightRecord> lights;
  EXPECT_TRUE(ReadValue(Open("lights = { 0 = { specular = (0 0 1 1) position = (1 2 3) }"
                             "           1 = { position = (4 5 6) position = (7 8 9) } } b"),
                        "lights", &lights));
  ASSERT_EQ(lights.size(), 2u);
  EXPECT_EQ(Float3(lights[0].position), (Float3{1, 2, 3}));
  EXPECT_EQ(Float4(lights[0].specular), (Float4{0, 0, 1, 1}));
  EXPECT_EQ(Float4(lights[1].specular), (Float4{1, 1, 1, 1})) << "white as long as nothing is said";
  EXPECT_EQ(Float3(lights[1].position), (Float3{7, 8, 9})) << "the last one counts";
  EXPECT_EQ(Token(), "b");
}

TEST_F(KeyValues, OfABlockWithoutKeyNeedNoBraces) {
  PuzzleRecord stage;
  for (const char* text : {"stage_price = 5 x", "{ stage_price = 5 } x"}) {
    EXPECT_TRUE(ReadValue(Open(text), nullptr, &stage));
    EXPECT_EQ(stage.stage_price, 5u);
    EXPECT_EQ(Token(), "x");
  }
}

TEST_F(KeyValues, EndAtAnUnknownKeyOfABlock) {
  PuzzleRecord stage;
  EXPECT_TRUE(ReadValue(Open("a = { stage_price = 5 prize = 6 stage_number = 7 }"), "a", &stage));
  EXPECT_EQ(stage.stage_price, 5u);
  EXPECT_EQ(stage.stage_number, 0u);
  EXPECT_EQ(Token(), "=") << "the unknown key was taken for the closing brace";
}

TEST_F(KeyValues, OfAPackageAreItsThemesAndStages) {
  ContentManifest manifest;
  ReadAllFields(Open("stages = { 0 = { board_file = \"a.brd\" } } themes = { 0 = \"night.thm\" }"),
                &manifest);
  EXPECT_EQ(Join(manifest.theme_files), "night.thm ");
  ASSERT_EQ(manifest.stages.size(), 1u);
  EXPECT_EQ(manifest.stages[0].board_file, "a.brd");
}

}  // namespace
}  // namespace tavrin
