#include <algorithm>

#include "console/content.h"
#include "console/format.h"
#include "console/user.h"
#include "game/core/vector_routines.h"
#include "game/data/key_value_fields.h"
#include "game/data/theme_record.h"
#include "game/engine/active_user.h"
#include "game/engine/content_package.h"
#include "game/profile/catalogue.h"
#include "game/profile/storage.h"

// Packages that players add to the game.
namespace tavrin {
namespace {

constexpr title::Global<Be<uint32_t>> kPackageCounter{0x826F33F8};  // all that were ever opened
constexpr title::Text kDriveName{0x82001F30}, kManifest{0x82003178};

bool ContentRecordLess(const void*, const ContentRecord* a, const ContentRecord* b) {
  if (a->device != b->device) return a->device < b->device;
  if (a->type != b->type) return console::ContentType{a->type} < console::ContentType{b->type};
  return console::CompareNoCase(a->file_name, b->file_name) < 0;
}
bool IsSamePackage(const ContentRecord& a, const ContentRecord& b) {
  return !ContentRecordLess(nullptr, &a, &b) && !ContentRecordLess(nullptr, &b, &a);
}

ContentRecord* ContentRecordLowerBound(ContentRecord* first, ContentRecord* end,
                                       const ContentRecord* record) {
  return std::lower_bound(first, end, *record, [](const auto& a, const auto& b) {
    return ContentRecordLess(nullptr, &a, &b);
  });
}

// The same with the title's parameters.
ContentRecord* AllocateContentRecords(const void* /*allocator*/, uint32_t count) {
  return VectorRoutines<ContentRecord>::Allocate(count);
}

// The packages of all players, each once, in order.
void EnumerateContentRecords(uint32_t device, console::ContentType type,
                             Vector<ContentRecord>* records) {
  records->clear();
  for (uint32_t user = 0; user < kUserCount; ++user) {
    if (console::GetUserSignInState(user) == console::SignInState::kSignedOut) continue;
    for (const ContentRecord& record : ListContent(user, device, type)) {
      const bool known = std::ranges::any_of(*records, [&](const ContentRecord& other) {
        return console::CompareNoCase(record.file_name, other.file_name) == 0;
      });
      if (!known)
        records->insert(ContentRecordLowerBound(records->begin(), records->end(), &record), record);
    }
  }
}

bool IsContentPackLoaded(const ContentRecord* record) {
  return std::ranges::any_of(*kContentPackages, [&](const RefPtr<ContentPackage>& package) {
    return IsSamePackage(package->record, *record);
  });
}

void AddPackage(const ContentRecord& record) {
  const RefPtr<ContentPackage> package = new ContentPackage;
  if (!package) return;
  PathBuffer drive;
  console::Format(drive, kDriveName, +*kPackageCounter);
  ++*kPackageCounter;
  package->SetDrive(drive.c_str(), &record);
  package->ListFiles();
  AddContentPackage(package);
}

void LoadContentLists(ContentManifest* manifest, const char* drive) {
  PathBuffer path;
  console::Format(path, kManifest, drive);
  KeyValueFile file(path.c_str());
  if (file.text) ReadAllFields(&file, manifest);
  LoadThemeRecords(manifest);
}

void LoadContentPackageThemes(ContentPackage* package) {
  LoadContentLists(&package->manifest, package->drive.c_str());
}

}  // namespace

void RefreshContentPacks() {
  Vector<ContentRecord> records;
  EnumerateContentRecords(0, console::ContentType::kAddition, &records);
  for (uint32_t i = 0; i < kContentPackages->size();) {
    const RefPtr<ContentPackage> package = (*kContentPackages)[i];
    const bool there = std::ranges::any_of(records, [&](const ContentRecord& record) {
      return IsSamePackage(record, package->record);
    });
    if (there) {
      ++i;
      continue;
    }
    package->Close();
    DropContentPackage(i);
  }
  for (const ContentRecord& record : records)
    if (!IsContentPackLoaded(&record)) AddPackage(record);
}

void RebuildContentLists() {
  for (const auto& package : *kContentPackages) LoadContentPackageThemes(package.get());
  RebuildThemeList();
  RebuildPuzzleList();
}

GUEST_FUNCTION(0x820EB510, RefreshContentPacks);
GUEST_FUNCTION(0x820EB150, RebuildContentLists);
GUEST_FUNCTION(0x820EA9C8, EnumerateContentRecords);
GUEST_FUNCTION(0x820E8E48, IsContentPackLoaded);
GUEST_FUNCTION(0x820F36D8, LoadContentLists);
GUEST_FUNCTION(0x820F3780, LoadContentPackageThemes);
GUEST_FUNCTION(0x820E8DA8, ContentRecordLess);
GUEST_FUNCTION(0x820E9840, ContentRecordLowerBound);
GUEST_FUNCTION(0x820E9718, AllocateContentRecords);
GUEST_ALIAS(0x820E9788, CopyConstructContentRecords, VectorRoutines<ContentRecord>::CopyNew);
GUEST_ALIAS(0x820E97E0, Copy308ByteRecords, VectorRoutines<ContentRecord>::CopyRange);
GUEST_ALIAS(0x820E9908, FillConstructContentRecords, VectorRoutines<ContentRecord>::FillN);
GUEST_ALIAS(0x820E9958, CopyBackwardContentRecords, VectorRoutines<ContentRecord>::CopyBackward);

}  // namespace tavrin
