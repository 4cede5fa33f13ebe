#include "tests/folder.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <random>
#include <utility>

#include "console/thread.h"
#include "runtime/file_system.h"
#include "runtime/folders.h"
#include "tests/system.h"

namespace tests {
namespace fs = std::filesystem;

static constexpr char kShared[] = "TESTS_FOLDER";

static fs::path Make() {
  if (const char* const shared = std::getenv(kShared)) return shared;
  std::random_device random;
  while (true) {
    const fs::path path = fs::temp_directory_path() / ("tavrin-" + std::to_string(random()));
    if (fs::create_directory(path)) return path;
  }
}

TemporaryFolder::TemporaryFolder() : path(Make()) {}
TemporaryFolder::~TemporaryFolder() {
  if (shared_) RemoveVariable(kShared);
  if (!std::getenv(kShared)) fs::remove_all(path);
}

void TemporaryFolder::Share() {
  if (std::getenv(kShared)) return;
  SetVariable(kShared, path.string().c_str());
  shared_ = true;
}

void TemporaryFolder::Write(const char* name, std::string_view text) const {
  fs::create_directories((path / name).parent_path());
  std::ofstream(path / name, std::ios::binary) << text;
}

std::string TemporaryFolder::Read(const char* name) const {
  std::ifstream file(path / name, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

GameFolder::GameFolder() { kiv::filesystem::GetFileSystem().RegisterDevice("game:", path); }
GameFolder::~GameFolder() { kiv::filesystem::GetFileSystem().Unregister("game:"); }

static fs::path SetUserFolder(fs::path folder) {
  kiv::PathConfig paths = kiv::GetPaths();
  std::swap(paths.user_data_root, folder);
  kiv::SetPaths(std::move(paths));
  return folder;
}

UserFolder::UserFolder() : before_(SetUserFolder(path)) {}
UserFolder::~UserFolder() {
  console::WaitForAllThreads(10'000);  // pictures and awards are written on threads of their own
  SetUserFolder(before_);
}

}  // namespace tests
