#include "game/engine/package_index.h"

#include <algorithm>

#include "console/error.h"
#include "console/lzx.h"
#include "console/text.h"
#include "game/engine/disk_file.h"

namespace tavrin {
namespace {

using console::kFailed;
using Place = Ptr<const PackageEntry>;

const Place* LowerBound(const Place* first, const Place* last, const char* name) {
  return std::lower_bound(first, last, name, [](const PackageEntry* entry, const char* name) {
    return console::CompareNoCase(entry->name.c_str(), name) < 0;
  });
}

// The same with the title's parameters.
const Place* ArchiveEntryLowerBound(const Place* first, const Place* last,
                                    const Ptr<const char>* name) {
  return LowerBound(first, last, *name);
}

// The file at the start of `size` bytes, or null when they don't hold a whole one.
const PackageEntry* CheckEntry(const uint8_t* data, uint32_t size) {
  const auto* const entry = reinterpret_cast<const PackageEntry*>(data);
  const bool whole = size >= sizeof(PackageEntry) && entry->name.size() < entry->name.capacity() &&
                     entry->packed_size <= size - sizeof(PackageEntry);
  return whole ? entry : nullptr;
}

int32_t DecompressBuffer(const void* source, uint32_t source_size, void* to, Be<uint32_t>* size) {
  if (!source || !size) return kFailed;
  Ptr<console::LzxContext> context;
  if (console::CreateLzxContext(0, nullptr, 0, &context)) return kFailed;
  const int32_t status = console::DecompressLzx(context, source, source_size, to, size);
  console::DestroyLzxContext(context);
  return status;
}

}  // namespace

void PackageIndex::Clear() {
  entries.Free();
  TrackedDelete(data);
  data = nullptr;
  data_size = 0u;
}

void PackageIndex::Load(const char* path) {
  Clear();
  DiskFile file;
  if (!file.Open(path, StreamMode::kRead)) return;
  const uint32_t size = file.GetSize();
  data = static_cast<uint8_t*>(TrackedNew(size));
  if (!data) return;
  data_size = file.Read(data, size);

  for (uint32_t offset = 0; offset < data_size;) {
    const PackageEntry* const entry = CheckEntry(data + offset, data_size - offset);
    if (!entry) {
      guest::LogError("%s is damaged from byte %u on", path, offset);
      break;
    }
    const Place* const place = LowerBound(entries.begin(), entries.end(), entry->name.c_str());
    entries.insert(entries.begin() + (place - entries.begin()), entry);
    offset += static_cast<uint32_t>(sizeof(PackageEntry)) + entry->packed_size;
  }
}

const PackageEntry* PackageIndex::FindEntry(const char* name) const {
  const Place* const found = LowerBound(entries.begin(), entries.end(), name);
  if (found == entries.end() || console::CompareNoCase((*found)->name.c_str(), name))
    return nullptr;
  return *found;
}

uint32_t PackageIndex::UnpackedSize(const char* name) const {
  const PackageEntry* const entry = FindEntry(name);
  return entry ? +entry->size : 0;
}

int32_t PackageIndex::Unpack(const char* name, void* to, uint32_t capacity) const {
  const PackageEntry* const entry = FindEntry(name);
  if (!entry) return 0;
  if (entry->size > capacity) return static_cast<int32_t>(guest::ToGuest(entry));  // not 0
  Be<uint32_t> size = +entry->size;
  int32_t status = DecompressBuffer(entry->packed(), entry->packed_size, to, &size);
  if (!status && size != entry->size) status = kFailed;  // its end is missing
  if (status) guest::LogError("%s can't be unpacked: %08X", name, status);
  return status;
}

GUEST_ALIAS(0x82218C98, PackageIndexInit, guest::Construct<PackageIndex>);
GUEST_ALIAS(0x82218CC0, PackageIndexLoad, PackageIndex::Load);
GUEST_FUNCTION(0x822185B8, ArchiveEntryLowerBound);
GUEST_ALIAS(0x82218788, ArchiveFindEntry, PackageIndex::FindEntry);
GUEST_ALIAS(0x82218830, ArchiveEntryUnpackedSize, PackageIndex::UnpackedSize);
GUEST_ALIAS(0x82218880, ArchiveUnpackEntry, PackageIndex::Unpack);
GUEST_FUNCTION(0x82214FF0, DecompressBuffer);
GUEST_ALIAS(0x82218720, ReleaseBuffers, PackageIndex::Clear);

}  // namespace tavrin
