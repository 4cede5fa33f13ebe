#include "game/engine/file_index.h"

#include <mutex>

#include "console/file.h"
#include "console/format.h"
#include "game/core/globals.h"
#include "game/engine/content_package.h"

namespace tavrin {
namespace {

constexpr title::Global<Ptr<Vector<PathBuffer>>> kFileIndex{0x8270A3A8};  // in alphabetical order
constexpr title::Global<Vector<Ptr<PackageIndex>>> kArchives{0x8270A3AC};
constexpr title::Text kDefaultRoot{0x82001E38}, kGameRoot{0x82007484};
constexpr size_t kRootLength = 6;  // of "game:\", with which all paths in it begin
constexpr int kDepth = 5;

// Guards both: the second package is mounted while other threads load files already.
std::mutex index_mutex;

bool FileIndexOrDiskHasFile(const char* path) {
  if (std::scoped_lock guard(index_mutex); const Vector<PathBuffer>* index = *kFileIndex)
    return FindSortedPath(*index, path) != index->end();
  PathBuffer full;
  console::Format(full, kDefaultRoot, path);
  return PathIsFile(full.c_str());
}

void AddNames(const PackageIndex& archive) {
  for (const PackageEntry* entry : archive.entries) {
    PathBuffer key;
    MakePathKey(entry->name.c_str(), &key);
    (*kFileIndex)->push_back(key);
  }
}

// The first mounted package that has the file, or null.
const PackageIndex* FindArchive(const char* name) {
  std::scoped_lock guard(index_mutex);
  for (const PackageIndex* archive : *kArchives)
    if (archive->UnpackedSize(name)) return archive;
  return nullptr;
}

void UnmountArchives() {
  for (PackageIndex* archive : *kArchives) delete archive;
  kArchives->Free();
}

}  // namespace

bool FileExists(const char* path) {
  return PackageOrDiskFileExists(path) || FileIndexOrDiskHasFile(path);
}

bool PathIsFile(const char* path) {
  console::FindData data;
  const console::Handle search = console::FindFirstFile(path, &data);
  if (search == console::kInvalidHandle) return false;
  console::CloseSystemHandle(search);
  return !(data.attributes & console::FindData::kDirectory);
}

void BuildFileIndex() {
  Vector<PathBuffer> files;
  ListFilesRecursive(kGameRoot, &files, kDepth);
  std::scoped_lock guard(index_mutex);
  if (!*kFileIndex) {
    void* const memory = TrackedNew(sizeof(Vector<PathBuffer>));
    *kFileIndex = memory ? ::new (memory) Vector<PathBuffer> : nullptr;
  }
  if (!*kFileIndex) return;
  for (const PathBuffer& file : files) (*kFileIndex)->push_back(file.c_str() + kRootLength);
  for (const PackageIndex* archive : *kArchives) AddNames(*archive);
  SortPaths(*kFileIndex);
}

void MountArchive(const char* path) {
  auto* const archive = new PackageIndex;
  if (!archive) return;
  archive->Load(path);
  std::scoped_lock guard(index_mutex);
  kArchives->push_back(archive);
  if (!*kFileIndex) return;
  AddNames(*archive);
  SortPaths(*kFileIndex);
}

Vector<Ptr<PackageIndex>>* GetMountedArchives() { return kArchives; }

uint32_t ArchiveEntrySize(const char* name) {
  const PackageIndex* const archive = FindArchive(name);
  return archive ? archive->UnpackedSize(name) : 0;
}

int32_t ArchiveReadEntry(const char* name, void* to, uint32_t capacity) {
  const PackageIndex* const archive = FindArchive(name);
  return archive ? archive->Unpack(name, to, capacity) : 0;
}

RELEASE_AT_END(DeleteGlobal(kFileIndex));
RELEASE_AT_END(UnmountArchives());
GUEST_FUNCTION(0x822152E0, FileExists);
GUEST_FUNCTION(0x82214EE8, PathIsFile);
GUEST_FUNCTION(0x82215208, FileIndexOrDiskHasFile);
GUEST_FUNCTION(0x822158A8, BuildFileIndex);
GUEST_FUNCTION(0x82215BF0, MountArchive);
GUEST_FUNCTION(0x82215080, GetMountedArchives);
GUEST_FUNCTION(0x822150A8, ArchiveEntrySize);
GUEST_FUNCTION(0x82215138, ArchiveReadEntry);

}  // namespace tavrin
