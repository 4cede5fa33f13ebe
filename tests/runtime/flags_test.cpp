#include "runtime/flags.h"

#include <gtest/gtest.h>

#include "tests/folder.h"
#include "tests/system.h"

namespace kiv::cvar {
namespace {

class Flags : public testing::Test {
 protected:
  void Write(const std::string& text) { folder_.Write("test.toml", text); }

  const tests::TemporaryFolder folder_;
  const std::filesystem::path file_ = folder_.path / "test.toml";
  int changes_ = 0;
  Flag<bool> sound_{
      "test_sound", "Test", "A truth value", true, {.changed = [this] { ++changes_; }}};
  Flag<int> width_{"test_width", "Test", "A number", 1280};
  Flag<std::string> key_{"test_key", "Test", "A text", "Z"};
};

TEST_F(Flags, TakeTextsOfTheirKindOnly) {
  SetFlagByName("test_sound", "no");
  SetFlagByName("test_sound", "false");
  EXPECT_FALSE(sound_);
  EXPECT_EQ(changes_, 1);
  for (const char* text : {"", "12px", "99999999999", "true"}) SetFlagByName("test_width", text);
  EXPECT_EQ(width_, 1280);
  SetFlagByName("test_width", "-5");
  EXPECT_EQ(Query<int>("test_width"), -5);
  EXPECT_EQ(Query<std::string>("test_width"), "-5");
  EXPECT_EQ(Query<std::string>("test_nothing"), "");
}

TEST_F(Flags, SurviveTheConfigurationFile) {
  for (const char* text : {"", "1", "007", "true", "a \"b\" \\ c'", "ünïcode\n#"}) {
    key_.Set(text);
    width_.Set(1920);
    sound_.Set(false);
    SaveConfig(file_);
    key_.Set("other");
    width_.Set(1);
    sound_.Set(true);
    LoadConfig(file_);
    EXPECT_EQ(key_.Get(), text);
    EXPECT_EQ(width_, 1920);
    EXPECT_FALSE(sound_);
  }
}

TEST_F(Flags, CommandLineBeatsEnvironmentBeatsFile) {
  Write("test_sound = false\n[Test]\ntest_width = 800\ntest_key = \"file\"\nunknown = 1\n");
  tests::SetVariable("TAVRIN_TEST_WIDTH", "900");
  tests::SetVariable("TAVRIN_TEST_KEY", "environment");
  Init({"program", "--test_key=line"});
  ApplyEnvironment();
  LoadConfig(file_);
  EXPECT_EQ(key_.Get(), "line");
  EXPECT_EQ(width_, 900);
  EXPECT_FALSE(sound_);

  // A later start without them finds what the player had, and what was changed since.
  width_.Set(1000);
  SaveConfig(file_);
  tests::RemoveVariable("TAVRIN_TEST_WIDTH");
  tests::RemoveVariable("TAVRIN_TEST_KEY");
  key_.Set("");
  width_.Set(0);
  LoadConfig(file_);
  EXPECT_EQ(key_.Get(), "file");
  EXPECT_EQ(width_, 1000);
}

TEST_F(Flags, MayAppearAfterTheirValues) {
  Write("test_late = \"file\"\nof_another_version = 5\n\"not a name\" = 6\n");
  Init({"program", "--test_late=line"});
  LoadConfig(file_);
  SaveConfig(file_);
  LoadConfig(file_);
  {
    const Flag<std::string> late{"test_late", "Test", "", ""};
    EXPECT_EQ(late.Get(), "line");
    SaveConfig(file_);
  }
  LoadConfig(file_);
  const Flag<std::string> late{"test_late", "Test", "", ""};
  EXPECT_EQ(late.Get(), "file");
  EXPECT_NE(folder_.Read("test.toml").find("of_another_version = 5"), std::string::npos);
}

TEST_F(Flags, OfOneRunAreNotInTheFile) {
  Flag<std::string> once{"test_once", "Test", "", "", {.scope = Scope::kThisRun}};
  Init({"program", "--test_once=a.png"});
  SaveConfig(file_);
  EXPECT_EQ(folder_.Read("test.toml").find("test_once"), std::string::npos);
  Write("test_once = \"b.png\"");
  LoadConfig(file_);
  EXPECT_EQ(once.Get(), "a.png");
}

TEST_F(Flags, MayHaveFewValues) {
  const Flag<std::string> suit{
      "test_suit", "Test", "", "hearts", {.accepts = [](const auto& name) { return name != "x"; }}};
  Write("test_suit = \"x\"");
  LoadConfig(file_);
  EXPECT_EQ(suit.Get(), "hearts");
  EXPECT_FALSE(SetFlagByName("test_suit", "x"));
  EXPECT_TRUE(SetFlagByName("test_suit", "spades"));
  EXPECT_EQ(suit.Get(), "spades");
}

TEST_F(Flags, DamagedFilesAreKeptAside) {
  std::string deep;
  for (int i = 0; i < 300'000; ++i) deep += "a.";
  const std::string texts[] = {"[Test]\ntest_width = 800\ntest_key = \"unfinished\n",
                               "test_width = 800\n" + deep + "a = 1\n",
                               "test_width = 800\na = {" + deep + "a = 1}\n"};
  const char* const names[] = {"test.toml.damaged", "test.toml.damaged2", "test.toml.damaged3"};
  for (const std::string& text : texts) {
    Write(text);
    LoadConfig(file_);
    EXPECT_EQ(width_, 1280);
    EXPECT_TRUE(SaveConfig(file_));
    width_.Set(1);
    LoadConfig(file_);
    EXPECT_EQ(width_, 1280);
  }
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(folder_.Read(names[i]) == texts[i]);
}

TEST_F(Flags, FileThatCannotBeReadStays) {
  Write("test_width = 800");
  std::filesystem::resize_file(file_, 32 << 20);
  LoadConfig(file_);
  EXPECT_FALSE(SaveConfig(file_));
  std::filesystem::resize_file(file_, 16);
  LoadConfig(file_);
  EXPECT_EQ(width_, 800);
  EXPECT_TRUE(SaveConfig(file_));
}

}  // namespace
}  // namespace kiv::cvar
