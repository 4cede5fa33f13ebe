#include "game/engine/file_index.h"

#include <gtest/gtest.h>

#include <atomic>

#include "game/core/title.h"
#include "game/engine/content_package.h"
#include "game/engine/game_file.h"
#include "guest/thread.h"
#include "tests/folder.h"
#include "tests/package.h"

namespace tavrin {
namespace {

struct GameFiles : testing::Test {
  tests::GameFolder folder;

  static std::string Unpack(const char* name, uint32_t room) {
    std::string bytes(room, '?');
    const int32_t status = ArchiveReadEntry(name, bytes.data(), room);
    return status ? "failed" : bytes;
  }
  static std::string Names(const Vector<PathBuffer>& names) {
    std::string all;
    for (const PathBuffer& name : names) all.append(name).append(" ");
    return all;
  }
};

TEST(PathBuffer, TakesTheLastComponent) {
  const char* const cases[][2] = {{"abc", "abc"}, {"a\\b", "b"}, {"a\\b\\", "b\\"}, {"a\\", "a\\"}};
  for (const auto& [path, last] : cases) EXPECT_STREQ(PathLastComponent(path), last);
}

TEST_F(GameFiles, AreListedByFolder) {
  for (const char* name : {"Top.txt", "A/one.txt", "A/B/two.txt", "C/three.txt"})
    folder.Write(name, "");
  Vector<PathBuffer> names;
  ListFilesInDirectory("game:\\", &names, false);
  ListSubdirectories("game:\\", &names, false);
  ListSubdirectories("game:\\", &names, true);
  EXPECT_EQ(Names(names), "Top.txt A C game:\\a\\ game:\\c\\ ");
  const char* const by_depth[] = {"game:\\top.txt ",
                                  "game:\\top.txt game:\\a\\one.txt game:\\c\\three.txt "};
  for (int depth : {0, 1}) {
    names.clear();
    ListFilesRecursive("game:\\", &names, depth);
    EXPECT_EQ(Names(names), by_depth[depth]);
  }
  names.clear();
  ListFilesRecursive("game:\\absent\\", &names, 5);
  EXPECT_TRUE(names.empty());
}

TEST_F(GameFiles, ComeFromDiskAndPackages) {
  const std::string long_text(70'000, 'x');
  folder.Write("Data/Loose.txt", "loose");
  folder.Write("start.pak", tests::PackageFile("data\\start.txt", "start"));
  folder.Write("main.pak", tests::PackageFile("data\\MAIN.txt", "old") +
                               tests::PackageFile("data\\long.txt", long_text) +
                               tests::PackageFile("data\\main.txt", "main"));
  EXPECT_TRUE(FileExists("data/loose.txt")) << "from disk until there is an index";
  MountArchive("start.pak");
  BuildFileIndex();
  MountArchive("main.pak");

  for (const char* path :
       {"data\\loose.txt", "DATA\\Loose.TXT", "data\\start.txt", "data\\main.txt"})
    EXPECT_TRUE(FileExists(path)) << path;
  for (const char* path : {"data", "data\\", "data\\absent.txt", ""})
    EXPECT_FALSE(FileExists(path)) << path;
  EXPECT_EQ(ArchiveEntrySize("data\\Main.txt"), 4u);
  EXPECT_EQ(Unpack("data\\main.txt", 4), "main") << "the later one counts";
  EXPECT_EQ(Unpack("data\\main.txt", 3), "failed");
  EXPECT_EQ(Unpack("data\\start.txt", 7), "start??");
  EXPECT_EQ(Unpack("data\\long.txt", 70'000), long_text);
  EXPECT_EQ(ArchiveEntrySize("data\\loose.txt"), 0u);
}

TEST_F(GameFiles, AreIndexedWithoutTheirDevice) {
  folder.Write("data/x.txt", "");
  title::Global<char> root{0x82007484};
  ASSERT_STREQ(root.get(), "game:\\");
  root[5] = 0;  // "game:" names the same folder
  BuildFileIndex();
  EXPECT_TRUE(FileExists("data\\x.txt"));
}

TEST_F(GameFiles, AreReadFromEitherPlace) {
  folder.Write("data/loose.txt", "loose");
  folder.Write("data/both.txt", "disk");
  folder.Write("main.pak", tests::PackageFile("data\\both.txt", "packed"));
  BuildFileIndex();
  MountArchive("main.pak");
  GameFile file;
  const auto read = [&] {
    std::string text(file.GetSize(), '?');
    EXPECT_EQ(file.Read(text.data(), 100), text.size());
    return text;
  };
  ASSERT_TRUE(file.Open("Data//Both.txt"));
  EXPECT_STREQ(file.name(), "data\\both.txt");
  EXPECT_EQ(read(), "packed");
  file.Close();
  file.Seek(0, SeekOrigin::kStart);
  EXPECT_EQ(read(), "packed") << "unpacked files stay";
  ASSERT_TRUE(file.Open("data\\loose.txt"));
  EXPECT_EQ(read(), "loose");
  EXPECT_FALSE(file.Open("data\\absent.txt"));
  ASSERT_TRUE(file.Open("data\\both.txt"));
  EXPECT_EQ(read(), "packed");
}

TEST_F(GameFiles, StayKnownToThreadsWhileAPackageIsMounted) {
  folder.Write("start.pak", tests::PackageFile("start.txt", "start"));
  folder.Write("main.pak", tests::PackageFile("main.txt", "main"));
  MountArchive("start.pak");
  BuildFileIndex();
  int missed = 0;
  std::atomic<bool> ended{false};
  guest::StartThread([&] {
    for (int i = 0; i < 300; ++i)
      missed += !FileExists("start.txt") || ArchiveEntrySize("start.txt") != 5;
    ended = true;
  });
  while (!ended) MountArchive("main.pak");
  EXPECT_EQ(missed, 0);
}

TEST_F(GameFiles, ADamagedPackageKeepsWhatIsInFront) {
  const std::string good = tests::PackageFile("good.txt", "good");
  const std::string bad = tests::PackageFile("bad.txt", "bad");
  std::string huge = bad, endless = bad;
  huge[104] = '\x7F';                      // packed size
  std::fill_n(endless.begin(), 100, 'x');  // a name without an end
  for (const std::string& damage :
       {bad.substr(0, 50), bad.substr(0, bad.size() - 1), huge, endless}) {
    folder.Write("damaged.pak", good + damage);
    PackageIndex index;
    index.Load("damaged.pak");
    EXPECT_EQ(index.entries.size(), 1u);
    EXPECT_EQ(index.UnpackedSize("GOOD.txt"), 4u);
    index.Load("absent.pak");
    EXPECT_EQ(index.FindEntry("good.txt"), nullptr);
  }
}

TEST_F(GameFiles, AreRefusedWhenTheirEndIsMissing) {
  std::string package = tests::PackageFile("short.txt", "short");
  package[103] = 9;  // size
  folder.Write("damaged.pak", package);
  MountArchive("damaged.pak");
  EXPECT_EQ(Unpack("short.txt", 9), "failed");
  EXPECT_FALSE(GameFile().Open("short.txt"));
}

TEST_F(GameFiles, OfAnOpenPackageHideTheOthers) {
  PathBuffer full;
  ResolveGamePath(&full, "data\\x.txt");
  EXPECT_EQ(full, "game:\\data\\x.txt");

  folder.Write("content.pak", tests::PackageFile("data\\x.txt", "package"));
  folder.Write("main.pak", tests::PackageFile("data\\x.txt", "main"));
  MountArchive("main.pak");
  EXPECT_EQ(GetIndexedFileSize("data\\x.txt"), 4u);
  auto* const package = static_cast<ContentPackage*>(std::memset(
      TrackedNew(sizeof(ContentPackage)), 0, sizeof(ContentPackage)));  // like one in the title
  package->reference_count = 1;
  package->drive = "pack";
  package->file_names.push_back("data\\x.txt");
  package->index.Load("content.pak");
  title::Global<Vector<RefPtr<ContentPackage>>> { 0x826F33FC } -> push_back(package);

  ResolveGamePath(&full, "DATA\\X.txt");
  EXPECT_EQ(full, "pack:\\DATA\\X.txt");
  EXPECT_TRUE(FileExists("data\\x.txt"));
  char text[8] = "";
  ASSERT_EQ(GetIndexedFileSize("data\\x.txt"), 7u);
  EXPECT_EQ(ReadIndexedFile("data\\x.txt", text, 7), 0);
  EXPECT_STREQ(text, "package");
  ResolveGamePath(&full, "game:\\data\\x.txt");
  EXPECT_EQ(full, "game:\\data\\x.txt") << "names its device";
}

}  // namespace
}  // namespace tavrin
