#include "game/engine/content_package.h"

#include <algorithm>
#include <cstring>
#include <mutex>

#include "console/format.h"
#include "game/core/globals.h"
#include "game/engine/active_user.h"
#include "game/engine/file_index.h"
#include "guest/lock.h"

namespace tavrin {
namespace {

constinit guest::CriticalSection packages_lock;

constexpr title::Text kDefaultRoot{0x82001E38}, kPackageRoot{0x82001E44};
constexpr title::Text kDataFolder{0x82002644}, kPackedFiles{0x82002B10};

bool ContentDriveHasFile(const ContentPackage* package, const char* path) {
  return FindSortedPath(package->file_names, path) != package->file_names.end();
}

// The first package that has the file, or null.
RefPtr<ContentPackage> FindPackage(const char* path) {
  std::scoped_lock guard(packages_lock);
  for (const auto& package : *kContentPackages)
    if (ContentDriveHasFile(package.get(), path)) return package;
  return nullptr;
}

// Adds all files of the drive to its list: packed ones, and those in its data folder as "data\...".
void BuildContentFileList(ContentPackage* package) {
  Vector<PathBuffer>& names = package->file_names;
  for (const PackageEntry* entry : package->index.entries) {
    PathBuffer name;
    MakePathKey(entry->name.c_str(), &name);
    names.push_back(name);
  }
  PathBuffer folder;
  console::Format(folder, kDataFolder, package->drive);
  Vector<PathBuffer> loose;
  ListFilesRecursive(folder.c_str(), &loose, 5);
  const size_t device = folder.size() - std::strlen("data\\");
  for (const PathBuffer& name : loose)
    names.push_back(name.c_str() + std::min(device, name.size()));
  SortPaths(&names);
}

PackageIndex* ContentDriveGetArchiveIndex(ContentPackage* package) { return &package->index; }
Vector<ThemeRecord>* ContentDriveGetConfigRecords(ContentPackage* package) {
  return &package->manifest.themes;
}
Vector<PuzzleRecord>* ContentDriveGetNamePairs(ContentPackage* package) {
  return &package->manifest.stages;
}

}  // namespace

void AddContentPackage(const RefPtr<ContentPackage>& package) {
  std::scoped_lock guard(packages_lock);
  kContentPackages->push_back(package);
}

void DropContentPackage(uint32_t index) {
  std::scoped_lock guard(packages_lock);
  kContentPackages->erase(kContentPackages->begin() + index);
}

ContentPackage::~ContentPackage() { Close(); }

void ContentPackage::SetDrive(const char* drive, const ContentRecord* record) {
  Close();
  this->record = *record;
  this->drive = drive;
}

console::Status ContentPackage::Mount() {
  Close();
  const console::Status status = console::OpenOrCreateContent(
      GetActiveUserIndex(), drive.c_str(), record, console::ContentMode::kOpenExisting);
  opened = status == console::kSuccess;
  return status;
}

void ContentPackage::Close() {
  if (opened) console::CloseContent(drive.c_str());
  opened = false;
}

void ContentPackage::ListFiles() {
  Mount();
  PathBuffer packed;
  console::Format(packed, kPackedFiles, drive);
  index.Load(packed.c_str());
  BuildContentFileList(this);
}

void ResolveGamePath(PathBuffer* full, const char* path) {
  if (std::strchr(path, ':'))
    *full = path;
  else if (const RefPtr<ContentPackage> package = FindPackage(path))
    console::Format(*full, kPackageRoot, package->drive, path);
  else
    console::Format(*full, kDefaultRoot, path);
}

uint32_t GetIndexedFileSize(const char* path) {
  const RefPtr<ContentPackage> package = FindPackage(path);
  return package ? package->index.UnpackedSize(path) : ArchiveEntrySize(path);
}

int32_t ReadIndexedFile(const char* path, void* to, uint32_t capacity) {
  const RefPtr<ContentPackage> package = FindPackage(path);
  return package ? package->index.Unpack(path, to, capacity) : ArchiveReadEntry(path, to, capacity);
}

bool PackageOrDiskFileExists(const char* path) { return FindPackage(path) || PathIsFile(path); }

RELEASE_AT_END(ResetGlobal(kContentPackages));
GUEST_FUNCTION(0x820E8FD8, ResolveGamePath);
GUEST_FUNCTION(0x82214F98, ResolveGamePath);
GUEST_FUNCTION(0x820E9108, GetIndexedFileSize);
GUEST_FUNCTION(0x820E91E0, ReadIndexedFile);
GUEST_FUNCTION(0x820E9338, PackageOrDiskFileExists);
GUEST_FUNCTION(0x820EE3B0, ContentDriveHasFile);
GUEST_ALIAS(0x820EBFF8, SetContentDrive, ContentPackage::SetDrive);
GUEST_ALIAS(0x820EC3F0, MountContentDrive, ContentPackage::Mount);
GUEST_ALIAS(0x820EBFB0, CloseContentDrive, ContentPackage::Close);
GUEST_ALIAS(0x820F0FA8, IndexContentDrive, ContentPackage::ListFiles);
GUEST_FUNCTION(0x820F0618, BuildContentFileList);
GUEST_FUNCTION(0x820EC088, ContentDriveGetArchiveIndex);
GUEST_FUNCTION(0x820EC090, ContentDriveGetConfigRecords);
GUEST_FUNCTION(0x820EC098, ContentDriveGetNamePairs);
GUEST_ALIAS(0x820F3298, ContentPackageConstruct, guest::Construct<ContentPackage>);
GUEST_TABLE(ContentPackage, 0x82003038);

}  // namespace tavrin
