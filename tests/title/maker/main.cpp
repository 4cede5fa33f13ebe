// Makes the folder of the sample title: title-maker SOURCE FOLDER

#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>

#include "tests/title/container.h"
#include "tests/title/maker/file.h"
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

void Make(const fs::path& source, const fs::path& folder) {
  fs::remove_all(folder);
  const std::string image = tests::MakeTitleImage(tests::ReadTitleTable(source / "title-data.tsv"));
  Write(folder / "default.xex", tests::PackRuns(image).Write());
  if (fs::exists(source / "data"))
    fs::copy(source / "data", folder / "data", fs::copy_options::recursive);
  for (const auto* file = tests::TitleFile::first; file; file = file->next)
    Write(folder / file->path, file->make());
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
