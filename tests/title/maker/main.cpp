// Makes the folder of the sample title: title-maker SOURCE FOLDER

#include <atomic>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <future>
#include <iterator>
#include <thread>
#include <vector>

#include "game/core/text.h"
#include "tests/title/container.h"
#include "tests/title/maker/file.h"
#include "tests/title/maker/font.h"
#include "tests/title/table.h"

namespace {

namespace fs = std::filesystem;

void Write(const fs::path& path, const std::string& bytes) {
  fs::create_directories(path.parent_path());
  std::ofstream stream(path, std::ios::binary);
  stream.exceptions(std::ios::failbit | std::ios::badbit);
  stream.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  stream.close();
}

// The texts of a language: the game reads them in 16-bit units, with a byte-order mark.
void ConvertTexts(const fs::path& file) {
  std::ifstream stream(file, std::ios::binary);
  const std::string utf8{std::istreambuf_iterator<char>(stream), {}};
  std::string bytes;
  for (const char16_t character : u'\uFEFF' + tavrin::ToUtf16(utf8)) {
    const char16_t unit = tests::InFont(character);
    bytes.append({static_cast<char>(unit >> 8), static_cast<char>(unit)});
  }
  Write(file, bytes);
}

void Make(const fs::path& source, const fs::path& folder) {
  fs::remove_all(folder);
  const std::string image = tests::MakeTitleImage(tests::ReadTitleTable(source / "title-data.tsv"));
  Write(folder / "default.xex", tests::PackRuns(image).Write());
  if (fs::exists(source / "data"))
    fs::copy(source / "data", folder / "data", fs::copy_options::recursive);
  for (const auto& file : fs::directory_iterator(folder / "data/strings"))
    ConvertTexts(file.path());

  // Drawing the pictures and playing the music takes a while, so all processors share it.
  std::atomic<const tests::TitleFile*> next = tests::TitleFile::first;
  const auto work = [&] {
    for (const tests::TitleFile* file = next; file;) {
      if (!next.compare_exchange_weak(file, file->next)) continue;
      Write(folder / file->path, file->make());
      file = next;
    }
  };
  std::vector<std::future<void>> workers(std::thread::hardware_concurrency());
  for (auto& worker : workers) worker = std::async(std::launch::async, work);
  for (auto& worker : workers) worker.get();
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 3) return std::fprintf(stderr, "usage: %s SOURCE FOLDER\n", argv[0]), 2;
  try {
    Make(argv[1], argv[2]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
