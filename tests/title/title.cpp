#include "tests/title/title.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "game/app/start_values.h"
#include "guest/memory.h"
#include "runtime/folders.h"
#include "runtime/title_image.h"

namespace tests {
namespace {

void* Image() { return guest::ToHost(guest::kImage.start); }

void Fail(const char* what) {
  std::fprintf(stderr, "can't start the tests: %s\n", what);
  std::exit(1);
}

std::filesystem::path BuildFolder() { return kiv::filesystem::GetExecutableFolder(); }

std::string ReadFile(const std::filesystem::path& path) {
  std::ifstream stream(path, std::ios::binary);
  if (!stream) Fail(("no file " + path.string()).c_str());
  return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace

std::string TitleFolder() { return (BuildFolder() / "title").string(); }

std::string ReadTitleFile(const std::string& name) {
  return ReadFile(BuildFolder() / "title" / name);
}
std::string ReadData(const std::string& name) {
  return ReadFile(BuildFolder() / "test-data" / name);
}

// The title as it was loaded.
static std::string fresh_image;

void LoadTitle() {
  guest::MapMemory();
  const std::string error = kiv::LoadTitleImage(TitleFolder() + "/default.xex");
  if (!error.empty()) Fail(error.c_str());
  fresh_image.assign(static_cast<const char*>(Image()), guest::kImage.size());
  ResetTitle();
}

void ResetTitle() {
  fresh_image.copy(static_cast<char*>(Image()), fresh_image.size());
  tavrin::SetStartValues();  // again, as some own memory of the heap, which stays as it is
}

}  // namespace tests
