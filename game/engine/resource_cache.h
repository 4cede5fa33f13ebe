#pragma once

#include "game/engine/resource.h"
#include "guest/lock.h"

namespace tavrin {

// All resources of the game, ordered by kind and then by name. Names are path keys.

// Null when there is none.
RefPtr<Resource> FindCachedResource(const Be<int32_t>& kind, const char* path);
// Does nothing when there is one of this kind and name.
void AddCachedResource(RefPtr<Resource> resource);
void RemoveCachedResource(RefPtr<Resource> resource);
void UnloadAllResources();

// The same for a class, whose kKind is its kind.
template <class T>
RefPtr<T> FindResource(const char* path) {
  return static_cast<T*>(FindCachedResource(T::kKind, path).get());
}

// For going through the cache, under its lock.
guest::CriticalSection& ResourceCacheLock();
int32_t ResourceCacheCount();
RefPtr<Resource> ResourceCacheAt(uint32_t index);
// The first of a kind, and the first after it.
int32_t ResourceCacheKindBegin(const Be<int32_t>& kind);
int32_t ResourceCacheKindEnd(const Be<int32_t>& kind);

// A resource whose name isn't that of a file, such as a camera or a material. Null without a name.
RefPtr<Resource> GetOrCreateResource(int32_t kind, const char* name, Resource* (*make)());
template <class T>
RefPtr<T> GetOrCreateResource(const char* name) {
  const auto resource = GetOrCreateResource(T::kKind, name, []() -> Resource* { return new T; });
  return static_cast<T*>(resource.get());
}

// The resource of a file. One that is new gets loaded: in the background, or at once. Null when
// there is no such file.
RefPtr<Resource> GetOrLoadResource(int32_t kind, const char* path, bool load_now,
                                   Resource* (*make)());
template <class T>
RefPtr<T> GetOrLoadResource(const char* path, bool load_now = false) {
  const auto resource =
      GetOrLoadResource(T::kKind, path, load_now, []() -> Resource* { return new T; });
  return static_cast<T*>(resource.get());
}

}  // namespace tavrin
