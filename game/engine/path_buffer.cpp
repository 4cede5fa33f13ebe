#include "game/engine/path_buffer.h"

#include <algorithm>

#include "console/text.h"
#include "guest/function.h"

namespace tavrin {
namespace {

// Null gives an empty one.
void WideFromNarrowOrClear(WideText<260>* wide, const char* path) { *wide = path; }

const PathBuffer* PathVectorLowerBound(const PathBuffer* first, const PathBuffer* end,
                                       const char* name) {
  return std::lower_bound(first, end, name ? name : "", [](const PathBuffer& a, const char* b) {
    return console::CompareNoCase(a.c_str(), b) < 0;
  });
}

}  // namespace

void MakePathKey(const char* path, PathBuffer* key) {
  *key = path;
  NormalizePathInPlace(key);
}
void NormalizePathInPlace(PathBuffer* path) { NormalizePath(path->data()); }

const char* PathLastComponent(const char* path) {
  const char* component = path;
  for (const char* c = path; *c; ++c)
    if (*c == '\\' && c[1]) component = c + 1;
  return component;
}

const PathBuffer* FindSortedPath(const Vector<PathBuffer>& names, const char* name) {
  if (!name) name = "";
  const PathBuffer* const found = PathVectorLowerBound(names.begin(), names.end(), name);
  const bool equal = found != names.end() && !console::CompareNoCase(found->c_str(), name);
  return equal ? found : names.end();
}

void SortPaths(Vector<PathBuffer>* names) {
  std::stable_sort(names->begin(), names->end(), [](const PathBuffer& a, const PathBuffer& b) {
    return console::CompareNoCase(a.c_str(), b.c_str()) < 0;
  });
}

static PathBuffer* PathBufferAssign(PathBuffer* path, const char* text) {
  return text ? &(*path = text) : ::new (path) PathBuffer;
}

GUEST_FUNCTION(0x820EC390, PathBufferAssign);
GUEST_FUNCTION(0x820ED3B0, PathVectorLowerBound);
GUEST_ALIAS(0x820ED478, PathVectorLowerBoundText, PathVectorLowerBound);
GUEST_FUNCTION(0x82214F40, MakePathKey);
GUEST_FUNCTION(0x82214FA0, NormalizePathInPlace);
GUEST_FUNCTION(0x82215090, WideFromNarrowOrClear);
GUEST_FUNCTION(0x82214E58, PathLastComponent);
GUEST_FUNCTION(0x820EE0F0, FindSortedPath);

}  // namespace tavrin
