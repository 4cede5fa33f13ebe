#include "console/content.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "console/file.h"
#include "console/package_store.h"
#include "console/text.h"
#include "guest/thread.h"
#include "tests/folder.h"
#include "tests/system.h"

namespace console {
namespace {

ContentRecord MakeRecord(const std::string& name, char16_t title = u'T') {
  ContentRecord record;
  record.device = kStorageDevice;
  record.type = ContentType::kSavedGame;
  record.title[0] = title;
  CopyIfFits(record.file_name, sizeof record.file_name, name.c_str());
  return record;
}

// As the game saves a board: a package with one file of the same name.
Status Save(const std::string& name, std::string_view text, char16_t title = u'T') {
  if (const Status status =
          OpenOrCreateContent(0, "save", MakeRecord(name, title), ContentMode::kReplace))
    return status;
  const Handle file = OpenOrCreateFile(("save:\\" + name).c_str(), FileMode::kWrite);
  uint32_t written = 0;
  WriteFileData(file, text.data(), static_cast<uint32_t>(text.size()), &written);
  CloseSystemHandle(file);
  const Status closed = CloseContent("save");
  return written == text.size() ? closed : kDiskFull;
}

std::string Load(const std::string& name) {
  if (OpenOrCreateContent(0, "save", MakeRecord(name), ContentMode::kOpenExisting)) return "-";
  const Handle file = OpenOrCreateFile(("save:\\" + name).c_str(), FileMode::kRead);
  std::string text(1 << 20, '\0');
  uint32_t read = 0;
  ReadFileData(file, text.data(), static_cast<uint32_t>(text.size()), &read);
  text.resize(read);
  CloseSystemHandle(file);
  CloseContent("save");
  return text;
}

std::vector<ContentRecord> List(ContentType type, uint32_t first = 0) {
  std::vector<ContentRecord> all;
  guest::Be<Handle> list;
  if (CreateContentEnumerator(0, 0, type, first, 50, nullptr, &list)) return all;
  guest::Be<uint32_t> count;
  do {
    ContentRecord page[50];
    EnumerateNextItems(list, page, sizeof page, &count);
    all.insert(all.end(), page, page + count);
  } while (count == 50u);
  CloseSystemHandle(list);
  return all;
}

struct Content : testing::Test {
  tests::UserFolder folder;
};

TEST_F(Content, SavesListsAndDeletes) {
  EXPECT_TRUE(List(ContentType::kSavedGame).empty());
  EXPECT_EQ(Load("b"), "-");
  EXPECT_EQ(Save("b", "one"), kSuccess);
  EXPECT_EQ(Save("a", "two", u'\x89'), kSuccess);
  EXPECT_EQ(Save("b", "three"), kSuccess);
  EXPECT_EQ(Load("b"), "three");
  const auto records = List(ContentType::kSavedGame);
  ASSERT_EQ(records.size(), 2u);
  EXPECT_STREQ(records[0].file_name, "a");
  EXPECT_EQ(records[0].title[0], u'\x89');
  EXPECT_TRUE(List(ContentType::kAddition).empty());
  EXPECT_EQ(XamContentDelete(0, records[1]), kSuccess);
  EXPECT_EQ(List(ContentType::kSavedGame).size(), 1u);
  EXPECT_EQ(Load("b"), "-");
}

TEST_F(Content, AFullPageIsFollowedByAnother) {
  for (int i = 0; i < 100; ++i)
    folder.Write(("additions/" + std::to_string(i) + "/files/x").c_str(), "");
  const auto records = List(ContentType::kAddition);
  EXPECT_EQ(records.size(), 100u);
  EXPECT_EQ(records[7].title[0], char16_t(records[7].file_name[0]));
  EXPECT_EQ(List(ContentType::kAddition, 98).size(), 2u);  // as the game goes on with a new list
  EXPECT_TRUE(List(ContentType::kAddition, 100).empty());
}

TEST_F(Content, NoNameLeavesTheFolder) {
  for (const char* name : {"", ".", "..", "../x", "a/b", "a\\b", "c:"})
    EXPECT_EQ(Save(name, "x"), kInvalidParameter) << name;
}

TEST_F(Content, ThreadsThatSaveAtOnceWaitForEachOther) {
  guest::Atomic<uint32_t> saved;
  for (int i = 0; i < 4; ++i) {
    guest::StartThread([&saved, i] {
      EXPECT_EQ(Save(std::to_string(i), "text"), kSuccess);
      ++saved;
      saved.Wake();
    });
  }
  for (uint32_t now; (now = saved) < 4;) saved.Wait(now);
  EXPECT_EQ(List(ContentType::kSavedGame).size(), 4u);
}

TEST_F(Content, AFailedWriteKeepsTheOldPackage) {
  EXPECT_EQ(Save("a", "old"), kSuccess);
  ASSERT_EQ(OpenOrCreateContent(0, "save", MakeRecord("a"), ContentMode::kReplace), kSuccess);
  const Handle file = OpenOrCreateFile("save:\\a", FileMode::kWrite);
  AsyncFileBlock beyond_the_disk;
  beyond_the_disk.offset_high = 0x7FFF'FFFFu;
  uint32_t written;
  EXPECT_FALSE(WriteFileData(file, "new", 3, &written, &beyond_the_disk));
  CloseSystemHandle(file);
  EXPECT_NE(CloseContent("save"), kSuccess);
  EXPECT_EQ(Load("a"), "old");
}

TEST_F(Content, APackageIsWholeWheneverTheProcessEnds) {
  const auto text = [](int i) { return std::string(100'000, static_cast<char>('a' + i % 26)); };
  folder.Share();
  EXPECT_EQ(Save("a", text(0)), kSuccess);
  for (int round = 0; round < tests::kKills; ++round) {
    tests::RunAndKill([&](int i) { return Save("a", text(i)) == kSuccess; });
    PackageStore next_start(folder.path / "saves");
    const std::string saved = Load("a");
    ASSERT_EQ(saved.size(), text(0).size()) << "in round " << round;
    ASSERT_EQ(saved.find_first_not_of(saved[0]), saved.npos) << "in round " << round;
  }
}

TEST_F(Content, TheNextStartTidiesUpOnlyWhatIsOurs) {
  folder.Write("saves/.new-a/files/a", "half");
  folder.Write("saves/.old-b/files/b", "replaced, but by nothing yet");
  folder.Write("saves/.git/config", "the player's");
  const PackageStore store(folder.path / "saves");
  EXPECT_EQ(store.List(), std::vector<std::string>{"b"});
  EXPECT_FALSE(std::filesystem::exists(folder.path / "saves/.new-a"));
  EXPECT_EQ(folder.Read("saves/.git/config"), "the player's");
}

TEST(ContentSize, IsThatOfTheConsole) {
  EXPECT_EQ(CalculateContentSize(0, 1), 4096u * 30);
  EXPECT_EQ(CalculateContentSize(4096 * 168, 1), 4096u * (2 * 1 + 170 + 26));
  EXPECT_EQ(CalculateContentSize(4096 * 169, 1), 4096u * (2 * (2 + 1) + 171 + 26));
}

}  // namespace
}  // namespace console
