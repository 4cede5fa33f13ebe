#include "tests/title/title.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "game/app/start_values.h"
#include "guest/memory.h"
#include "runtime/title_image.h"

namespace tests {
namespace {

void* Image() { return guest::ToHost(guest::kImage.start); }

void Fail(const char* what) {
  std::fprintf(stderr, "can't start the tests: %s\n", what);
  std::exit(1);
}

std::filesystem::path BuildFolder() {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}

std::string ReadFile(const std::filesystem::path& path) {
  std::ifstream stream(path, std::ios::binary);
  if (!stream) Fail(("no file " + path.string()).c_str());
  return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace

std::string TitleFolder() { return BuildFolder() / "title"; }

std::string ReadTitleFile(const std::string& name) {
  return ReadFile(BuildFolder() / "title" / name);
}
std::string ReadData(const std::string& name) {
  return ReadFile(BuildFolder() / "test-data" / name);
}

// The title is loaded into a file without a name. Tests then work on a private view of it, whose
// changes are dropped by one system call.
void LoadTitle() {
  guest::MapMemory();
  const int file = memfd_create("title", MFD_CLOEXEC);
  const auto map = [&](int kind) {
    if (mmap(Image(), guest::kImage.size(), PROT_READ | PROT_WRITE, kind | MAP_FIXED, file, 0) ==
        MAP_FAILED)
      Fail("no memory");
  };
  if (file < 0 || ftruncate(file, guest::kImage.size())) Fail("no memory");
  map(MAP_SHARED);
  const std::string error = kiv::LoadTitleImage(TitleFolder() + "/default.xex");
  if (!error.empty()) Fail(error.c_str());
  map(MAP_PRIVATE);
  close(file);
  ResetTitle();
}

void ResetTitle() {
  madvise(Image(), guest::kImage.size(), MADV_DONTNEED);
  tavrin::SetStartValues();  // anew, as some own memory of the heap, which stays as it is
}

}  // namespace tests
