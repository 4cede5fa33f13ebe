#include "game/engine/content_package.h"

#include <cstring>

#include "console/format.h"
#include "game/core/globals.h"
#include "game/engine/file_index.h"

namespace tavrin {
namespace {

constexpr title::Global<Vector<RefPtr<ContentPackage>>> kPackages{0x826F33FC};
constexpr title::Text kDefaultRoot{0x82001E38}, kPackageRoot{0x82001E44};

bool ContentDriveHasFile(const ContentPackage* package, const char* path) {
  return FindSortedPath(&package->file_names, path) != package->file_names.end();
}

// The first package that has the file, or null.
const ContentPackage* FindPackage(const char* path) {
  for (const auto& package : *kPackages)
    if (ContentDriveHasFile(package.get(), path)) return package.get();
  return nullptr;
}

}  // namespace

void ResolveGamePath(PathBuffer* full, const char* path) {
  if (std::strchr(path, ':'))
    *full = path;
  else if (const ContentPackage* package = FindPackage(path))
    console::Format(*full, kPackageRoot, package->drive, path);
  else
    console::Format(*full, kDefaultRoot, path);
}

uint32_t GetIndexedFileSize(const char* path) {
  const ContentPackage* const package = FindPackage(path);
  return package ? ArchiveEntryUnpackedSize(&package->index, path) : ArchiveEntrySize(path);
}

int32_t ReadIndexedFile(const char* path, void* to, uint32_t capacity) {
  const ContentPackage* const package = FindPackage(path);
  return package ? ArchiveUnpackEntry(&package->index, path, to, capacity)
                 : ArchiveReadEntry(path, to, capacity);
}

bool PackageOrDiskFileExists(const char* path) { return FindPackage(path) || PathIsFile(path); }

RELEASE_AT_END(ResetGlobal(kPackages));
GUEST_FUNCTION(0x820E8FD8, ResolveGamePath);
GUEST_FUNCTION(0x82214F98, ResolveGamePath);
GUEST_FUNCTION(0x820E9108, GetIndexedFileSize);
GUEST_FUNCTION(0x820E91E0, ReadIndexedFile);
GUEST_FUNCTION(0x820E9338, PackageOrDiskFileExists);
GUEST_FUNCTION(0x820EE3B0, ContentDriveHasFile);

}  // namespace tavrin
