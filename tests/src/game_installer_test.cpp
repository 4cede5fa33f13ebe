#include "src/game_installer.h"

#include <SDL2/SDL_thread.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <set>

#include "tests/folder.h"
#include "tests/src/package_builder.h"
#include "tests/system.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

namespace fs = std::filesystem;
using tests::PackageBuilder;

constexpr uint32_t kTitle = 0x5A5A0001;

std::string Noise(size_t size) {
  std::string text(size, 0);
  for (uint32_t i = 0; i < size; ++i) text[i] = static_cast<char>(i * 2654435761u >> 24);
  return text;
}

// A folder as the program finds it at its first start.
struct GameInstaller : testing::Test {
  GameInstaller() { tests::HideMessages(); }
  ~GameInstaller() override { SDL_TLSCleanup(); }  // SDL keeps the reason for each thread

  SetupResult Install() { return FindAndExtractPackage(folder, game, kTitle, error, name); }

  // Everything below the folder but packages.
  std::string Tree() {
    std::set<std::string> names;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
      if (entry.path().extension() != ".pkg")
        names.insert(entry.path().lexically_relative(folder).generic_string());
    }
    std::string text;
    for (const std::string& name : names) text += name + " ";
    return text;
  }

  const tests::TemporaryFolder temporary;
  const fs::path folder = temporary.path, game = folder / "assets";
  std::string error, name;
  PackageBuilder package{.entries = {{.name = "default.xex", .content = "title"}}};
};

TEST_F(GameInstaller, UnpacksFilesWhereverTheirBlocksLie) {
  const std::string long_text = Noise(3 * 4096 + 5), big = Noise(400 * 4096);
  package.entries = {
      {.name = "data", .directory = true},
      {.name = "fonts", .directory = true, .parent = 0},
      {.name = "default.xex", .content = big},
      {.name = "empty.txt", .parent = 0},
      // Across the places where hash tables stand, backwards, and far up.
      {.name = "chain.bin", .content = long_text, .parent = 1, .blocks = {570, 509, 510, 900}},
      {.name = "far.bin", .content = long_text, .blocks = {28899, 28900, 57799, 57800}},
  };
  using enum PackageBuilder::FirstTables;
  const struct {
    bool tables_once, flag_is_wrong;
    PackageBuilder::FirstTables first_tables;
  } layouts[] = {{true, false, kInUse}, {false, false, kInUse}, {false, false, kEmpty},
                 {true, true, kInUse},  {false, true, kInUse},  {false, false, kOutdated}};
  for (const auto& layout : layouts) {
    package.tables_once = layout.tables_once;
    package.flag_is_wrong = layout.flag_is_wrong;
    package.first_tables = layout.first_tables;
    package.Write(folder / "game.pkg");
    std::string files;
    uint64_t done = 0, all = 0;
    const auto progress = [&](const std::string& file, uint64_t bytes_done, uint64_t bytes) {
      files += file + " ";
      done = bytes_done;
      all = bytes;
      return true;
    };
    ASSERT_EQ(FindAndExtractPackage(folder, game, kTitle, error, name, progress),
              SetupResult::kInstalled)
        << error;
    EXPECT_EQ(error, "");
    EXPECT_EQ(name, "game.pkg");
    EXPECT_EQ(files, "default.xex data/empty.txt data/fonts/chain.bin far.bin  ");
    EXPECT_EQ(done, big.size() + 2 * long_text.size());
    EXPECT_EQ(done, all);
    EXPECT_TRUE(temporary.Read("assets/default.xex") == big);
    EXPECT_TRUE(temporary.Read("assets/data/fonts/chain.bin") == long_text);
    EXPECT_TRUE(temporary.Read("assets/far.bin") == long_text);
    EXPECT_EQ(fs::file_size(game / "data/empty.txt"), 0);
    fs::remove_all(game);
  }
}

TEST_F(GameInstaller, LeavesNothingBehindWhenAPackageIsDamaged) {
  const std::string text = Noise(3 * 4096);
  const PackageBuilder::Entry title = {.name = "default.xex", .content = "title"};
  const PackageBuilder::Entry chain = {.name = "a", .content = text, .blocks = {5, 6, 7}};
  const struct {
    PackageBuilder package;
    const char* error;
  } cases[] = {
      {{.entries = {title, chain}, .next = {{6, 5}}},
       "game.pkg is damaged: a uses a block twice or shares it with another file"},
      {{.entries = {title, chain}, .next = {{6, 0xFFFFFF}}},
       "game.pkg is damaged: a lies past the package's end"},
      {{.entries = {title, {.name = "a", .content = "x", .size = 5000}}},
       "game.pkg is damaged: a lies past the package's end"},
      {{.entries = {title, {.name = "a", .content = "x", .size = 0xFFFFFFFF}}},
       "game.pkg is damaged: a is larger than the package"},
      {{.entries = {title, {.name = "a", .content = "x"}, {.name = "b", .parent = 1}}},
       "cannot write "},  // a file can't be a folder
      {{.entries = {{.name = "readme.txt"}}}, "game.pkg has no default.xex"},
  };
  for (const auto& [damaged, message] : cases) {
    damaged.Write(folder / "game.pkg");
    EXPECT_EQ(Install(), SetupResult::kFailed) << message;
    EXPECT_EQ(error.substr(0, strlen(message)), message);
    EXPECT_EQ(Tree(), "") << message;
  }
}

TEST_F(GameInstaller, StopsWhenThePlayerDoes) {
  package.entries.push_back({.name = "data.bin", .content = Noise(5000)});
  package.Write(folder / "game.pkg");
  const auto stop = [](const std::string& file, uint64_t, uint64_t) { return file != "data.bin"; };
  testing::internal::CaptureStderr();
  EXPECT_FALSE(EnsureGameFiles(folder, game, kTitle, "Tavrin", stop));
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
  EXPECT_EQ(Tree(), "");
}

TEST_F(GameInstaller, FindsAGameThatWasUnpackedByHand) {
  EXPECT_EQ(FindGame(game), "");
  temporary.Write("assets/readme.txt", "");
  temporary.Write("assets/b/default.xex", "");
  temporary.Write("assets/a/too/deep/default.xex", "");
  EXPECT_EQ(FindGame(game), game / "b");
  EXPECT_TRUE(EnsureGameFiles(folder, game, kTitle, "Tavrin"));
  temporary.Write("assets/Default.XEX", "");
  EXPECT_EQ(FindGame(game), game);
}

TEST_F(GameInstaller, TellsThatAPackageIsCutOff) {
  package.entries.push_back({.name = "data.bin", .content = Noise(300 * 4096)});
  package.Write(folder / "game.pkg");
  fs::resize_file(folder / "game.pkg", 310 * 4096);
  testing::internal::CaptureStderr();
  EXPECT_FALSE(EnsureGameFiles(folder, game, kTitle, "Tavrin"));
  EXPECT_EQ(testing::internal::GetCapturedStderr(),
            "Could not set up the game from game.pkg:\n"
            "game.pkg is damaged: data.bin lies past the package's end\n");
  EXPECT_EQ(Tree(), "");
}

TEST_F(GameInstaller, UsesBytesThatFailTheirHashAndSaysSo) {
  package.entries.push_back({.name = "data.bin", .content = Noise(9 * 4096)});
  package.spoiled = {3, 5};
  package.Write(folder / "game.pkg");
  testing::internal::CaptureStderr();
  EXPECT_EQ(Install(), SetupResult::kInstalled);
  EXPECT_EQ(testing::internal::GetCapturedStderr(),
            "[setup] game.pkg: 2 blocks failed their hash check\n");
  EXPECT_NE(error.find("2 of its blocks failed their hash check"), std::string::npos);
  EXPECT_EQ(Tree(), "assets assets/data.bin assets/default.xex ");
}

TEST_F(GameInstaller, FindsTheTitleWhateverTheCaseOfItsName) {
  package.entries[0].name = "Default.xex";
  package.Write(folder / "game.pkg");
  temporary.Write("assets/notes.txt", "there before");
  EXPECT_EQ(Install(), SetupResult::kInstalled) << error;
  EXPECT_EQ(Tree(), "assets assets/Default.xex assets/notes.txt ");
  EXPECT_EQ(FindGame(game), game);
}

TEST_F(GameInstaller, LeavesOutNamesThatLeadOutOfTheFolder) {
  for (const char* bad : {"..", ".", ".. ", "../a", "..\\a", "c:a", "/tmp/a"}) {
    package.entries.push_back({.name = bad, .content = "bad"});
    package.entries.push_back({.name = bad, .directory = true});
    package.entries.push_back(
        {.name = "b", .content = "bad", .parent = static_cast<int>(package.entries.size()) - 1});
  }
  package.entries.push_back({.name = std::string("..\0", 3), .content = "bad"});
  const int loop = static_cast<int>(package.entries.size());
  package.entries.push_back({.name = "l", .directory = true, .parent = loop});
  package.Write(folder / "game.pkg");
  EXPECT_EQ(Install(), SetupResult::kInstalled) << error;
  fs::path deep = game;
  for (int i = 0; i < 64; ++i) deep /= "l";
  EXPECT_TRUE(fs::exists(deep));
  EXPECT_FALSE(fs::exists(deep / "l"));
  fs::remove_all(game / "l");
  EXPECT_EQ(Tree(), "assets assets/default.xex ");
}

TEST_F(GameInstaller, TakesTheFirstPackageOfTheTitleNearby) {
  const auto put = [&](const char* name, PackageBuilder changed) {
    fs::create_directories((folder / name).parent_path());
    changed.entries[0].content = name;
    changed.Write(folder / name);
  };
  put("a/b/c/too deep.pkg", package);
  put("assets/inside.pkg", package);
  put("a/other title.pkg", {.title_id = 1, .entries = package.entries});
  put("a/other kind.pkg", {.content_type = 2, .entries = package.entries});
  put("a/no package.pkg", {.magic = "ZIP ", .entries = package.entries});
  temporary.Write("small.pkg", "LIVE" + std::string(7000, 0));
  testing::internal::CaptureStderr();
  EXPECT_FALSE(EnsureGameFiles(folder, game, kTitle, "Tavrin"));
  EXPECT_EQ(testing::internal::GetCapturedStderr().substr(0, 60),
            "Game files not found.\n\nPut your own Tavrin XBLA package (the");
  EXPECT_FALSE(HasGameFiles(folder, game, kTitle));

  put("b/second.pkg", {.magic = "CON ", .entries = package.entries});
  put("a/b/first.pkg", {.magic = "PIRS", .entries = package.entries});
  EXPECT_TRUE(HasGameFiles(folder, game, kTitle));
  EXPECT_TRUE(EnsureGameFiles(folder, game, kTitle, "Tavrin"));
  EXPECT_EQ(temporary.Read("assets/default.xex"), "a/b/first.pkg");
  EXPECT_TRUE(fs::exists(game / "inside.pkg"));  // what was there stays

  fs::remove_all(folder / "a");
  EXPECT_TRUE(EnsureGameFiles(folder, game, kTitle, "Tavrin"));
  EXPECT_EQ(temporary.Read("assets/default.xex"), "a/b/first.pkg");
}

TEST_F(GameInstaller, KnowsTheTitleUnderTheIdOfAnotherRegion) {
  package.title_id = 0x12345678;
  package.Write(folder / "another game.pkg");
  EXPECT_EQ(Install(), SetupResult::kNoPackage);
  package.entries[0].content = tests::ReadTitleFile("default.xex");
  package.Write(folder / "game.pkg");
  EXPECT_EQ(Install(), SetupResult::kInstalled) << error;
  EXPECT_EQ(name, "game.pkg");
}

}  // namespace
}  // namespace tavrin
