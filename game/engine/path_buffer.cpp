#include "game/engine/path_buffer.h"

#include <algorithm>
#include <cstring>

#include "console/text.h"
#include "guest/function.h"

namespace tavrin {

void MakePathKey(const char* path, PathBuffer* key) {
  *key = path;
  NormalizePathInPlace(key);
}
void NormalizePathInPlace(PathBuffer* path) { NormalizePath(path->data()); }

void WideFromNarrowOrClear(WideText<260>* wide, const char* path) {
  *wide = {};
  if (path) NarrowToWide(wide->data(), PathBuffer(path).c_str());
}

const char* PathLastComponent(const char* path) {
  const char* component = path;
  for (const char* c = path; *c; ++c)
    if (*c == '\\' && c[1]) component = c + 1;
  return component;
}

const PathBuffer* FindSortedPath(const Vector<PathBuffer>* names, const char* name) {
  const auto found = std::lower_bound(
      names->begin(), names->end(), name,
      [](const PathBuffer& a, const char* b) { return console::CompareNoCase(a.c_str(), b) < 0; });
  const bool equal = found != names->end() && !console::CompareNoCase(found->c_str(), name);
  return equal ? found : names->end();
}

void SortPaths(Vector<PathBuffer>* names) {
  std::stable_sort(names->begin(), names->end(), [](const PathBuffer& a, const PathBuffer& b) {
    return console::CompareNoCase(a.c_str(), b.c_str()) < 0;
  });
}

GUEST_FUNCTION(0x82214F40, MakePathKey);
GUEST_FUNCTION(0x82214FA0, NormalizePathInPlace);
GUEST_FUNCTION(0x82215090, WideFromNarrowOrClear);
GUEST_FUNCTION(0x82214E58, PathLastComponent);
GUEST_FUNCTION(0x820EE0F0, FindSortedPath);

}  // namespace tavrin
