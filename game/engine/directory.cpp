#include <string_view>

#include "console/file.h"
#include "game/core/title.h"
#include "game/engine/file_index.h"

namespace tavrin {
namespace {

constexpr title::Text kSearchSuffix{0x8202F9F8}, kSeparator{0x8202FA04};
constexpr title::Text kThisFolder{0x8202F9FC}, kParentFolder{0x8202FA00};

std::string Join(std::string_view a, std::string_view b, std::string_view c = "") {
  return std::string(a).append(b).append(c);
}

// Calls use(name) for each file or folder in a folder.
template <class Use>
void ForEachIn(std::string_view folder, bool folders, Use use) {
  const std::string pattern = Join(folder.substr(0, folder.rfind('\\')), +kSearchSuffix);
  console::FindData data;
  const console::Handle search = console::FindFirstFile(pattern.c_str(), &data);
  if (search == console::kInvalidHandle) return;
  do {
    const bool is_folder = data.attributes & console::FindData::kDirectory;
    if (is_folder == folders) use(std::string_view(data.name));
  } while (console::FindNextFile(search, &data));
  console::CloseSystemHandle(search);
}

void AddPath(Vector<PathBuffer>* names, std::string_view path) {
  PathBuffer record = path;
  NormalizePathInPlace(&record);
  names->push_back(record);
}

}  // namespace

void ListFilesInDirectory(const char* folder, Vector<PathBuffer>* names, bool full_paths) {
  ForEachIn(folder, false, [&](std::string_view name) {
    if (full_paths)
      AddPath(names, Join(folder, +kSeparator, name));
    else
      names->push_back(name);
  });
}

void ListSubdirectories(const char* folder, Vector<PathBuffer>* names, bool full_paths) {
  ForEachIn(folder, true, [&](std::string_view name) {
    if (name == +kThisFolder || name == +kParentFolder) return;
    if (full_paths)
      AddPath(names, Join(folder, +kSeparator, name) + +kSeparator);
    else
      names->push_back(name);
  });
}

void ListFilesRecursive(const char* folder, Vector<PathBuffer>* names, int32_t depth) {
  ListFilesInDirectory(folder, names, true);
  if (depth <= 0) return;
  Vector<PathBuffer> folders;
  ListSubdirectories(folder, &folders, true);
  for (const PathBuffer& inner : folders) ListFilesRecursive(inner.c_str(), names, depth - 1);
}

GUEST_FUNCTION(0x822155B8, ListFilesInDirectory);
GUEST_FUNCTION(0x82215320, ListSubdirectories);
GUEST_FUNCTION(0x822157A8, ListFilesRecursive);

}  // namespace tavrin
