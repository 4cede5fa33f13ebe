// Changed packages for the installer of the game files.
#include <cstdlib>
#include <fstream>

#include "src/game_installer.h"
#include "tests/src/package_builder.h"

namespace {

namespace fs = std::filesystem;

struct Ground {
  fs::path folder;
  std::string package[2];        // sound ones, with each hash table once and twice
  std::vector<uint32_t> places;  // bytes that mean something to the reader

  Ground() {
    std::string name = fs::temp_directory_path() / "tavrin-fuzz-XXXXXX";
    folder = mkdtemp(name.data());
    tests::PackageBuilder builder{
        .entries = {
            {.name = "data", .directory = true},
            {.name = "deep", .directory = true, .parent = 0},
            {.name = "default.xex", .content = std::string(9000, 'x')},
            {.name = "chain", .content = std::string(9000, 'y'), .parent = 1, .blocks = {9, 7, 8}},
            {.name = "empty", .parent = 0}}};
    for (const bool once : {false, true}) {
      builder.tables_once = once;
      builder.Write(folder / "package");
      std::ifstream file(folder / "package", std::ios::binary);
      package[once] = {std::istreambuf_iterator<char>(file), {}};
    }
    const auto add = [&](uint32_t start, uint32_t size) {
      for (uint32_t i = 0; i < size; ++i) places.push_back(start + i);
    };
    add(0x340, 8);
    add(0x37B, 6);
    constexpr uint32_t kTables = 0xB000;
    add(kTables, 24 * 12);            // the hash entries
    add(kTables + 4096, 24 * 12);     // their copies, or the file table
    add(kTables + 2 * 4096, 64 * 8);  // the file table
  }
  ~Ground() { fs::remove_all(folder); }
};

}  // namespace

// The input is a list of changes: a place in two bytes, and the new byte there.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const Ground ground;
  if (size == 0) return 0;
  std::string bytes = ground.package[*data & 1];
  if (*data & 2) bytes.resize(bytes.size() - *data * 64);
  for (++data, --size; size >= 3; data += 3, size -= 3) {
    const uint32_t place = ground.places[(data[0] | data[1] << 8) % ground.places.size()];
    if (place < bytes.size()) bytes[place] = static_cast<char>(data[2]);
  }
  std::ofstream(ground.folder / "package", std::ios::binary) << bytes;

  std::string error, name;
  const fs::path game = ground.folder / "game";
  const auto result = tavrin::FindAndExtractPackage(ground.folder, game, 0x5A5A0001, error, name);
  // Nothing lies beside the package and the game, and there is no half of a game.
  size_t files = 0;
  for ([[maybe_unused]] const auto& file : fs::directory_iterator(ground.folder)) ++files;
  const bool installed = result == tavrin::SetupResult::kInstalled;
  if (files != (installed ? 2 : 1) || tavrin::FindGame(game).empty() == installed) std::abort();
  fs::remove_all(game);
  return 0;
}
