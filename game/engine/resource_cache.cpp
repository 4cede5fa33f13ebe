#include "game/engine/resource_cache.h"

#include <algorithm>
#include <cstring>
#include <mutex>

#include "game/core/globals.h"
#include "game/engine/file_index.h"

namespace tavrin {
namespace {

constexpr title::Global<Vector<RefPtr<Resource>>> kCache{0x8270A2F0};
constexpr title::Global<guest::CriticalSection> kCacheLock{0x8270A2D4};

// Where names were found last. Each hint is checked before it is used, so none has to be corrected
// when the cache changes.
constinit uint32_t hints[1 << 16];

struct Key {
  int32_t kind;
  const char* name;

  bool operator==(const Key& other) const {
    return kind == other.kind && !std::strcmp(name, other.name);
  }
  bool operator<(const Key& other) const {
    return kind == other.kind ? std::strcmp(name, other.name) < 0 : kind < other.kind;
  }
};

Key KeyOf(const RefPtr<Resource>& resource) { return {resource->GetKind(), resource->name()}; }

RefPtr<Resource>* LowerBound(const Key& key) {
  return std::lower_bound(
      kCache->begin(), kCache->end(), key,
      [](const RefPtr<Resource>& resource, const Key& key) { return KeyOf(resource) < key; });
}
bool IsAt(const RefPtr<Resource>* place, const Key& key) {
  return place != kCache->end() && KeyOf(*place) == key;
}

int32_t FirstFrom(int32_t kind) {
  return static_cast<int32_t>(LowerBound({kind, ""}) - kCache->begin());
}

void LockResourceCache() { kCacheLock->lock(); }
void UnlockResourceCache() { kCacheLock->unlock(); }

}  // namespace

RefPtr<Resource> FindCachedResource(const Be<int32_t>& kind, const char* path) {
  PathBuffer key;
  MakePathKey(path, &key);
  std::scoped_lock guard(*kCacheLock);
  const Key wanted{kind, key.c_str()};
  uint32_t& hint = hints[std::hash<std::string_view>()(key) % std::size(hints)];
  if (hint < kCache->size() && IsAt(kCache->begin() + hint, wanted)) return (*kCache)[hint];
  const RefPtr<Resource>* const place = LowerBound(wanted);
  hint = static_cast<uint32_t>(place - kCache->begin());
  return IsAt(place, wanted) ? *place : nullptr;
}

void AddCachedResource(RefPtr<Resource> resource) {
  if (!resource) return;
  std::scoped_lock guard(*kCacheLock);
  const Key key = KeyOf(resource);
  RefPtr<Resource>* const place = LowerBound(key);
  if (!IsAt(place, key)) kCache->insert(place, std::move(resource));
}

void RemoveCachedResource(RefPtr<Resource> resource) {
  if (!resource) return;
  std::scoped_lock guard(*kCacheLock);
  const Key key = KeyOf(resource);
  RefPtr<Resource>* const place = LowerBound(key);
  if (IsAt(place, key)) kCache->erase(place);
}

void UnloadAllResources() {
  std::scoped_lock guard(*kCacheLock);
  for (int32_t i = 0, count = ResourceCacheCount(); i < count; ++i)
    ResourceCacheAt(i)->Unload(false);
}

guest::CriticalSection& ResourceCacheLock() { return *kCacheLock; }
int32_t ResourceCacheCount() { return static_cast<int32_t>(kCache->size()); }
RefPtr<Resource> ResourceCacheAt(uint32_t index) { return (*kCache)[index]; }
int32_t ResourceCacheKindBegin(const Be<int32_t>& kind) { return FirstFrom(kind); }
int32_t ResourceCacheKindEnd(const Be<int32_t>& kind) { return FirstFrom(kind + 1); }

RefPtr<Resource> GetOrCreateResource(int32_t kind, const char* name, Resource* (*make)()) {
  if (!name || !*name) return nullptr;
  std::scoped_lock guard(*kCacheLock);
  RefPtr<Resource> resource = FindCachedResource(kind, name);
  if (resource) return resource;
  resource = make();
  if (!resource) return nullptr;
  resource->SetName(name);
  AddCachedResource(resource);
  return resource;
}

RefPtr<Resource> GetOrLoadResource(int32_t kind, const char* path, bool load_now,
                                   Resource* (*make)()) {
  if (!path || !*path) return nullptr;
  RefPtr<Resource> resource;
  {
    std::scoped_lock guard(*kCacheLock);
    resource = FindCachedResource(kind, path);
    if (resource) return resource;
    PathBuffer key;
    MakePathKey(path, &key);
    if (!FileExists(key.c_str())) {
      guest::LogMissingFile(key.c_str());
      return nullptr;
    }
    resource = make();
    if (!resource) return nullptr;
    resource->SetFileName(key.c_str());
    AddCachedResource(resource);
  }
  if (load_now)
    resource->Load(true);
  else
    ResourceRequestLoad(resource);
  return resource;
}

RELEASE_AT_END(ResetGlobal(kCache));
GUEST_FUNCTION(0x82214240, FindCachedResource);
GUEST_FUNCTION(0x82214508, AddCachedResource);
GUEST_FUNCTION(0x82214378, RemoveCachedResource);
GUEST_FUNCTION(0x822136C8, UnloadAllResources);
GUEST_FUNCTION(0x82213588, LockResourceCache);
GUEST_FUNCTION(0x82213598, UnlockResourceCache);
GUEST_FUNCTION(0x82213770, ResourceCacheCount);
GUEST_FUNCTION(0x822139C8, ResourceCacheAt);
GUEST_FUNCTION(0x822140D8, ResourceCacheKindBegin);
GUEST_FUNCTION(0x82214188, ResourceCacheKindEnd);

}  // namespace tavrin
