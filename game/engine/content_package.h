#pragma once

#include "console/content.h"
#include "game/core/ref_counted_object.h"
#include "game/engine/package_index.h"
#include "game/engine/path_buffer.h"

namespace tavrin {

struct KeyValueFile;
struct PuzzleRecord;
struct ThemeRecord;

using console::ContentRecord;

// What a package adds to the game. The records are declared in other rooms.
struct ContentManifest {
  ContentManifest();
  ~ContentManifest();

  // Reads the names of the files, but not the themes.
  bool ReadFields(KeyValueFile* file);

  Vector<PathBuffer> theme_files;
  Vector<ThemeRecord> themes;   // +16
  Vector<PuzzleRecord> stages;  // +32
};
GUEST_SIZE(ContentManifest, 48);

// A downloaded package that is open as a drive of its own.
struct ContentPackage : Extends<ContentPackage, RefCountedObject> {
  ~ContentPackage();

  PathBuffer drive;      // +48: its name
  ContentRecord record;  // +308
  Be<uint32_t> unused_616;
  PackageIndex index;             // +620: files that are packed in one
  ContentManifest manifest;       // +644
  Be<bool> opened;                // +692
  Vector<PathBuffer> file_names;  // +696: of all its files, in alphabetical order

  void SetDrive(const char* drive, const ContentRecord* record);
  // Opens the drive for the active user; again, if it was open.
  console::Status Mount();
  void Close();
  // Opens it and finds out what files it has.
  void ListFiles();
};
GUEST_SIZE(ContentPackage, 712);

// All that are open, in the order in which they were opened. The main thread reads the list, and
// changes it with the functions below; files are looked for in it on all threads.
inline constexpr title::Global<Vector<RefPtr<ContentPackage>>> kContentPackages{0x826F33FC};
void AddContentPackage(const RefPtr<ContentPackage>& package);
void DropContentPackage(uint32_t index);

// A file of an open package hides one of the same name in the packages opened later, in those of
// the game and on disk.

// Puts the device in front of a path that has none.
void ResolveGamePath(PathBuffer* full, const char* path);
// Size of a packed file, or 0.
uint32_t GetIndexedFileSize(const char* path);
// Unpacks it. Returns the same as PackageIndex::Unpack.
int32_t ReadIndexedFile(const char* path, void* to, uint32_t capacity);
bool PackageOrDiskFileExists(const char* path);

}  // namespace tavrin
