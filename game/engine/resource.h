#pragma once

#include "game/engine/named_object_base.h"
#include "game/engine/path_buffer.h"
#include "guest/lock.h"

namespace tavrin {

struct Archive;

// Base of everything that is loaded from a file and shared by name. Loading has two halves: the
// first reads the file and may run on the loader's thread, the second runs on the one that draws.
// A caller that can't wait does both at once.
struct Resource : Extends<Resource, NamedObject> {
  static constexpr Slot<2, int32_t()> kGetKind{};
  static constexpr Slot<3, void()> kCompleteUnload{};
  static constexpr Slot<4, void()> kCompleteLoad{};
  static constexpr Slot<5, void()> kBeginLoad{};
  static constexpr Slot<6, void()> kBeginUnload{};
  static constexpr Slot<7, void(Archive*)> kSerialize{};
  static constexpr Slot<8, int32_t(PathBuffer*)> kGetSourcePath{};

  Atomic<bool> named;           // +56: after a file
  Atomic<bool> ready;           // +57: loaded once
  guest::CriticalSection lock;  // +60: of what changes while another thread draws it

  // Never changes for an object.
  int32_t GetKind() { return Virtual(kGetKind); }
  void CompleteUnload() { Virtual(kCompleteUnload); }
  void CompleteLoad() { Virtual(kCompleteLoad); }
  void BeginLoad() { Virtual(kBeginLoad); }
  void BeginUnload() { Virtual(kBeginUnload); }
  // The path is empty when the resource has no file of its own.
  void GetSourcePath(PathBuffer* path) { Virtual(kGetSourcePath, path); }

  void SetFileName(const char* name);
  void SetReady(bool ready);
  bool IsReady() const;

  // Loads at once, or leaves the second half to the end of the frame.
  void Load(bool load_now);
  void FinishLoad();
  void Unload(bool unload_now);
};
GUEST_SIZE(Resource, 88);

// Slot 2 for a class of resources: its kind.
template <class T>
int32_t GetKindOf(const T*) {
  return T::kKind;
}

// Does a step of loading for one of many: when it fails, that is logged and the others go on.
void TryToLoad(Resource* resource, void (*step)(Resource*));
// Loads on the loader's thread when there is one, else at once.
void ResourceRequestLoad(RefPtr<Resource> resource);

// Resources that wait for the end of the frame. GfxEndFrame takes them, does their second halves in
// this order, and empties the vector.
Vector<RefPtr<Resource>>* TakePendingLoads();
Vector<RefPtr<Resource>>* TakePendingUnloads();

}  // namespace tavrin
