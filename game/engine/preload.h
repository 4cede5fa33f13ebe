#pragma once

#include "game/engine/resource_cache.h"

namespace tavrin {

// What lies in a folder, which ends with a backslash: files of mounted packages, but for those of
// single languages, and files on disk whose path contains a text, if one is given.
Vector<PathBuffer> FindFilesToPreload(const char* folder, const char* part_of_path);

// Loads all of them into the cache.
template <class T>
void PreloadFolder(const char* folder, bool load_now, const char* part_of_path = nullptr) {
  for (const PathBuffer& path : FindFilesToPreload(folder, part_of_path))
    GetOrLoadResource<T>(path.c_str(), load_now);
}

}  // namespace tavrin
