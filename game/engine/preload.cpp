#include "game/engine/preload.h"

#include <algorithm>
#include <string_view>

#include "console/format.h"
#include "game/core/characters.h"
#include "game/engine/file_index.h"
#include "game/engine/package_index.h"

namespace tavrin {
namespace {

constexpr title::Text kPathFormat{0x82007508};
constexpr title::Text kLanguageFolders[] = {{0x82007510}, {0x8200751C}, {0x82007528},
                                            {0x82007538}, {0x82007544}, {0x82007550},
                                            {0x8200755C}, {0x82007568}, {0x82007574}};

bool IsOfOneLanguage(const char* path) {
  return std::any_of(std::begin(kLanguageFolders), std::end(kLanguageFolders),
                     [&](const char* folder) { return StrStrNoCase(path, folder); });
}

}  // namespace

Vector<PathBuffer> FindFilesToPreload(const char* folder, const char* part_of_path) {
  Vector<PathBuffer> paths;
  if (!folder) return paths;
  PathBuffer key;
  MakePathKey(folder, &key);
  for (const PackageIndex* package : *GetMountedArchives())
    for (const PackageEntry* entry : package->entries)
      if (std::string_view(entry->name).starts_with(key) && !IsOfOneLanguage(entry->name.c_str()))
        paths.push_back(std::string_view(entry->name));

  Vector<PathBuffer> names;
  ListFilesInDirectory(key.c_str(), &names, false);
  for (const PathBuffer& name : names) {
    PathBuffer path;
    console::Format(path, kPathFormat, key.c_str(), name.c_str());
    if (!part_of_path || StrStrNoCase(path.c_str(), part_of_path)) paths.push_back(path);
  }
  return paths;
}

}  // namespace tavrin
