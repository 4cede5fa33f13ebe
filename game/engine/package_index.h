#pragma once

#include "game/core/text.h"
#include "game/core/types.h"
#include "game/core/vector.h"

namespace tavrin {

// A file in a package: this head, then its packed bytes.
struct PackageEntry {
  Text<100> name;
  guest::Packed<uint32_t> size;  // +100: once unpacked
  guest::Packed<uint32_t> packed_size;

  const uint8_t* packed() const { return reinterpret_cast<const uint8_t*>(this + 1); }
};
GUEST_SIZE(PackageEntry, 108);

// A package file, whole in memory, and where each of its files lies.
struct PackageIndex : TrackedObject {
  PackageIndex() = default;
  PackageIndex(const PackageIndex&) = delete;
  PackageIndex& operator=(const PackageIndex&) = delete;
  ~PackageIndex() { Clear(); }

  void Clear();

  Vector<Ptr<const PackageEntry>> entries;  // by name; letter case doesn't matter
  Be<uint32_t> data_size;                   // +16
  Ptr<uint8_t> data;

  // Replaces what the index held. Of a damaged package, the files in front of the damage are kept.
  void Load(const char* path);

  // Null when there is none of this name. Of two with the same name, the later one in the file
  // counts.
  const PackageEntry* FindEntry(const char* name) const;
  uint32_t UnpackedSize(const char* name) const;

  // 0 when it has been unpacked or when there is no such file. Nothing is written when the place is
  // too small.
  int32_t Unpack(const char* name, void* to, uint32_t capacity) const;
};
GUEST_SIZE(PackageIndex, 24);

}  // namespace tavrin
