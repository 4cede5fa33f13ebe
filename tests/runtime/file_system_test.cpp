#include "runtime/file_system.h"

#include <gtest/gtest.h>

#include "tests/folder.h"
#include "tests/system.h"

namespace kiv::filesystem {
namespace {

namespace fs = std::filesystem;

constexpr char kPartition[] = "\\Device\\Harddisk0\\Partition1";

struct FileSystem : testing::Test {
  FileSystem() {
    files.Write("game/Data/Start.PAK", "");
    files.Write("game/Data/Gfx/cards.dds", "");
    files.Write("secret.txt", "");
    root = fs::canonical(files.path / "game");
    EXPECT_TRUE(system.RegisterDevice(kPartition, root));
    EXPECT_TRUE(system.RegisterSymbolicLink("game:", kPartition));
    EXPECT_TRUE(system.RegisterSymbolicLink("data", std::string(kPartition) + "\\data"));
  }

  // Below the game's folder, or "-" when the name leads nowhere.
  std::string Find(std::string_view name) {
    const fs::path path = system.Resolve(name);
    return path.empty() ? "-" : path.lexically_relative(root).generic_string();
  }

  tests::TemporaryFolder files;
  fs::path root;
  VirtualFileSystem system;
};

TEST_F(FileSystem, FindsFilesByTheTitlesNames) {
  const struct {
    const char *name, *found;
  } kCases[] = {
      {"game:\\data\\start.pak", "Data/Start.PAK"},
      {"GAME:/DATA//Gfx\\.\\Cards.dds", "Data/Gfx/cards.dds"},
      {"game:data\\start.pak", "Data/Start.PAK"},
      {"data\\start.pak", "Data/Start.PAK"},
      {"\\Device\\Harddisk0\\Partition1\\data\\start.pak", "Data/Start.PAK"},
      {"game:\\data\\gfx\\..\\start.pak", "Data/Start.PAK"},
      {"game:\\", "."},
      {"game:\\data\\New.txt", "Data/New.txt"},  // can be created there
      {"database\\start.pak", "-"},
      {"other:\\data\\start.pak", "-"},
      {"", "-"},
  };
  for (const auto& [name, found] : kCases) EXPECT_EQ(Find(name), found) << name;
}

TEST_F(FileSystem, NoNameLeavesTheDevice) {
  for (const char* name :
       {"game:\\..\\secret.txt", "game:\\data\\..\\..\\secret.txt", "data\\..\\..\\secret.txt",
        "game:\\missing\\..\\..\\secret.txt", "game:\\c:\\secret.txt", "game:c:", "..\\secret.txt",
        "/etc/passwd", "\\Device\\Harddisk0\\Partition1\\..\\secret.txt"})
    EXPECT_EQ(Find(name), "-") << name;
  EXPECT_EQ(Find("game:\\/etc/passwd"), "etc/passwd");  // below the game's folder
}

TEST_F(FileSystem, NoLinkLeavesTheDevice) {
  std::error_code error;
  fs::create_symlink(files.path, root / "out", error);
  if (error) GTEST_SKIP() << "links can't be made here";
  fs::create_symlink(files.path / "new.txt", root / "dangling");
  fs::create_symlink("Data", root / "inside");
  EXPECT_EQ(Find("game:\\Out\\secret.txt"), "-");
  EXPECT_EQ(Find("game:\\dangling"), "-");
  EXPECT_EQ(Find("game:\\inside\\start.pak"), "inside/Start.PAK");
  EXPECT_EQ(system.List("game:\\"), (std::vector<std::string>{"Data", "inside"}));
}

TEST_F(FileSystem, SeesWhatOtherProgramsChange) {
  // The folder's time says that it changed long ago, so its listing is kept.
  tests::SetTimeOfFolder(root / "Data", std::chrono::system_clock::now() - std::chrono::hours(1));
  EXPECT_EQ(Find("data\\new.txt"), "Data/new.txt");
  files.Write("game/Data/NEW.txt", "");
  EXPECT_EQ(Find("data\\new.txt"), "Data/NEW.txt");
  fs::remove(root / "Data/NEW.txt");
  files.Write("game/Data/New.TXT", "");
  EXPECT_EQ(Find("data\\new.txt"), "Data/New.TXT");
}

TEST_F(FileSystem, DevicesComeAndGo) {
  files.Write("package/Manifest.cfg", "");
  EXPECT_FALSE(system.RegisterDevice("c0:", files.path / "missing"));
  EXPECT_FALSE(system.RegisterDevice("Game:", files.path / "package"));
  EXPECT_TRUE(system.RegisterDevice("c0:", files.path / "package"));
  EXPECT_EQ(system.Resolve("C0:\\manifest.cfg").filename(), "Manifest.cfg");
  system.Unregister("C0:");
  EXPECT_EQ(Find("c0:\\manifest.cfg"), "-");
  system.RegisterSymbolicLink("a:", "b:\\x");
  system.RegisterSymbolicLink("b:", "a:\\x");
  EXPECT_EQ(Find("a:\\y"), "-");
}

}  // namespace
}  // namespace kiv::filesystem
