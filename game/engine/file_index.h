#pragma once

#include "game/engine/package_index.h"
#include "game/engine/path_buffer.h"

namespace tavrin {

// Whether the game can open a file by this path: from a package or from disk. Folders don't count.
bool FileExists(const char* path);
// Whether the path as it stands names a file on disk.
bool PathIsFile(const char* path);

// Notes the names of all the game's files, so that later questions need no disk. At the start.
void BuildFileIndex();
// Loads one of the game's package files, for good.
void MountArchive(const char* path);
Vector<Ptr<PackageIndex>>* GetMountedArchives();

// Asks the mounted packages in turn. The size is 0 when none has the file.
uint32_t ArchiveEntrySize(const char* name);
int32_t ArchiveReadEntry(const char* name, void* to, uint32_t capacity);

// These add to the list what lies in a folder, which ends with a backslash: names as they are, or
// whole paths in lower case.
void ListFilesInDirectory(const char* folder, Vector<PathBuffer>* names, bool full_paths);
void ListSubdirectories(const char* folder, Vector<PathBuffer>* names, bool full_paths);
// Files with their whole paths, in the folder and `depth` levels of folders below it.
void ListFilesRecursive(const char* folder, Vector<PathBuffer>* names, int32_t depth);

}  // namespace tavrin
