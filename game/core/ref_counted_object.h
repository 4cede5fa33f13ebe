#pragma once

#include "game/core/list.h"
#include "game/core/types.h"

namespace tavrin {

class WeakLink;

// The root of the game's objects. References own it; when the last one goes, the main thread
// destroys it at the end of the next frame. A new object lives on no reference: give it to a RefPtr
// before anything else sees it.
struct RefCountedObject : TrackedObject {
  static constexpr Slot<0, const void*()> kGetClassRecord{};
  static constexpr int kDeleteSlot = 1;

  Be<guest::Address> table;              // +0
  Atomic<int32_t> reference_count = -1;  // +4: -1 before the first owner, 0 when it is dying
  Atomic<bool> watched;                  // +8: had a weak pointer at some time
  Be<uint32_t> unused_12[6];             // the console had a lock here
  List<Ptr<WeakLink>> weak_links;        // +36

  RefCountedObject() { table = guest::virtual_table<RefCountedObject>.address(); }
  RefCountedObject(const RefCountedObject&) = delete;
  RefCountedObject& operator=(const RefCountedObject&) = delete;
  void SetTable(guest::Address address) { table = address; }

  void Delete(uint32_t flags) { Virtual(Slot<kDeleteSlot, void*(uint32_t)>{}, flags); }

 protected:
  // Calls a slot of the object's virtual table.
  template <int kIndex, class R, class... A>
  R Virtual(Slot<kIndex, R(A...)> slot, std::type_identity_t<A>... arguments) {
    return guest::CallSlot(table, slot, this, std::forward<A>(arguments)...);
  }
};
GUEST_SIZE(RefCountedObject, 48);

// Slot 0 for a class: the record that stands for it in the title.
template <guest::Address kRecord>
const void* GetClassRecord(const RefCountedObject*) {
  return guest::ToHost(kRecord);
}

// Takes a reference unless the object is dying.
bool AddRefIfLive(RefCountedObject* object);
// Drops one. After the last, weak pointers are null and the object waits for its destruction.
void ReleaseRef(RefCountedObject* object);
// Destroys what was released before the last call. Main thread, once a frame.
void DestroyPendingObjects();
// The same until none is left, at the title's end.
void DestroyAllPendingObjects();

// Owns a reference to a game object, or nothing. A declaration of T is all it needs.
template <class T>
class RefPtr {
 public:
  constexpr RefPtr() = default;
  constexpr RefPtr(std::nullptr_t) {}
  RefPtr(T* object) : object_(object && AddRefIfLive(Root(object)) ? object : nullptr) {}
  RefPtr(const RefPtr& other) : RefPtr(other.get()) {}
  RefPtr(RefPtr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <std::derived_from<T> U>
  RefPtr(const RefPtr<U>& other) : RefPtr(other.get()) {}
  ~RefPtr() { Reset(); }

  // The new reference is taken first: it may be the same object.
  RefPtr& operator=(T* object) { return *this = RefPtr(object); }
  RefPtr& operator=(const RefPtr& other) { return *this = RefPtr(other); }
  RefPtr& operator=(RefPtr&& other) noexcept {
    T* const old = std::exchange(object_, std::exchange(other.object_, nullptr));
    if (old) ReleaseRef(Root(old));
    return *this;
  }
  void Reset() {
    if (T* object = get()) {
      ReleaseRef(Root(object));
      object_ = nullptr;
    }
  }

  T* get() const { return object_; }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  explicit operator bool() const { return object_.address() != 0; }
  bool operator==(const RefPtr& other) const {
    return object_.address() == other.object_.address();
  }

 private:
  // The root lies at the start of every counted object.
  static RefCountedObject* Root(T* object) { return (RefCountedObject*)(void*)object; }

  Ptr<T> object_;
};

// The common part of weak pointers, known to the object that it points at.
class WeakLink {
 public:
  WeakLink() = default;
  WeakLink(const WeakLink&) = delete;
  WeakLink& operator=(const WeakLink&) = delete;
  ~WeakLink() { Assign(nullptr); }

  bool IsNull() const { return target_ == 0; }

 protected:
  void Assign(RefCountedObject* target);
  void Take(WeakLink* other);
  RefPtr<RefCountedObject> Lock() const;

 private:
  friend void ClearWeakRefs(RefCountedObject*);

  Be<uint32_t> unused_0;
  Ptr<List<Ptr<WeakLink>>::Node> node_;  // in the target's list
  Atomic<guest::Address> target_;
};
GUEST_SIZE(WeakLink, 12);

// Points at an object without owning it, and is null once that is dying. Lives in guest memory or
// on the stack of a guest thread.
template <class T>
class WeakPtr : WeakLink {
 public:
  using WeakLink::IsNull;

  WeakPtr() = default;
  WeakPtr(T* target) { Assign(target); }
  WeakPtr(const WeakPtr& other) : WeakPtr(other.Lock().get()) {}
  WeakPtr(WeakPtr&& other) noexcept { Take(&other); }
  WeakPtr& operator=(const WeakPtr& other) { return *this = other.Lock().get(); }
  WeakPtr& operator=(WeakPtr&& other) noexcept {
    if (this != &other) Take(&other);
    return *this;
  }
  WeakPtr& operator=(T* target) {
    Assign(target);
    return *this;
  }
  // The object, kept alive while it is used.
  RefPtr<T> Lock() const { return static_cast<T*>(WeakLink::Lock().get()); }
};

}  // namespace tavrin
