#pragma once

#include "game/core/text.h"
#include "game/core/vector.h"

namespace tavrin {

// A path or name of a file.
using PathBuffer = Text<260>;

// The form in which files and what is made from them are known: lower case, with single
// backslashes.
void MakePathKey(const char* path, PathBuffer* key);
void NormalizePathInPlace(PathBuffer* path);

// What follows the last backslash. One at the end of the path counts as part of the name.
const char* PathLastComponent(const char* path);

// Names in alphabetical order. Letter case doesn't matter.
const PathBuffer* FindSortedPath(const Vector<PathBuffer>& names, const char* name);
void SortPaths(Vector<PathBuffer>* names);

}  // namespace tavrin
