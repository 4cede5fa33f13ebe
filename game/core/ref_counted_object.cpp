#include "game/core/ref_counted_object.h"

#include <mutex>

#include "game/core/title.h"
#include "game/core/vector.h"
#include "guest/lock.h"

namespace tavrin {
namespace {

// Released objects go to one list while the other is emptied.
constexpr title::Global<Vector<Ptr<RefCountedObject>>> kPending{0x8270A2A8};
constexpr title::Global<Be<uint32_t>> kAppending{0x8270A288}, kCollecting{0x826A2700};
constexpr title::Global<guest::CriticalSection> kPendingLock{0x8270A28C};

// Guards every weak pointer. One lock for all: while it is held, a target that isn't null yet can't
// have been destroyed.
std::mutex weak_mutex;

void LockPendingDestroyList() { kPendingLock->lock(); }
void UnlockPendingDestroyList() { kPendingLock->unlock(); }

using Root = RefPtr<RefCountedObject>;

void RefPtrAssign(Root* pointer, RefCountedObject* object) { *pointer = object; }
Root* RefPtrFromRaw(Root* place, RefCountedObject* object) { return ::new (place) Root(object); }

using Weak = WeakPtr<RefCountedObject>;

void WeakPtrAssign(Weak* pointer, RefCountedObject* target) { *pointer = target; }

}  // namespace

bool AddRefIfLive(RefCountedObject* object) {
  return object->reference_count.Update([](int32_t count) {
    return count == -1 ? 1 : count == 0 ? 0 : count + 1;
  }) != 0;
}

void ClearWeakRefs(RefCountedObject* object) {
  std::scoped_lock guard(weak_mutex);
  for (WeakLink* link : object->weak_links) link->target_ = 0;
  object->weak_links.clear();
}

void ReleaseRef(RefCountedObject* object) {
  if (--object->reference_count != 0) return;
  if (object->watched) ClearWeakRefs(object);
  std::scoped_lock guard(*kPendingLock);
  kPending[*kAppending].push_back(object);
}

void WeakLink::Assign(RefCountedObject* target) {
  if (!target && !target_) return;
  // Keeps the new target alive meanwhile, and is dropped after the lock.
  const RefPtr<RefCountedObject> next(target);
  std::scoped_lock guard(weak_mutex);
  const auto previous = static_cast<RefCountedObject*>(guest::ToHost(target_));
  if (previous == next.get()) return;
  if (previous) previous->weak_links.erase(node_.get());
  node_ = nullptr;
  if (next) {
    next->watched = true;
    node_ = next->weak_links.push_front(this);
  }
  // Without memory for the link nobody could clear the pointer later, so it stays empty.
  target_ = node_ ? guest::ToGuest(next.get()) : 0;
}

void WeakLink::Take(WeakLink* other) {
  Assign(nullptr);
  if (!other->target_) return;
  std::scoped_lock guard(weak_mutex);
  if (!other->target_) return;
  node_ = other->node_.get();
  node_->value = this;
  target_ = +other->target_;
  other->node_ = nullptr;
  other->target_ = 0;
}

RefPtr<RefCountedObject> WeakLink::Lock() const {
  if (!target_) return nullptr;
  std::scoped_lock guard(weak_mutex);
  return static_cast<RefCountedObject*>(guest::ToHost(target_));
}

void DestroyPendingObjects() {
  auto& pending = kPending[*kCollecting];
  while (!pending.empty()) {
    if (RefCountedObject* object = pending.back()) object->Delete(1);
    pending.pop_back();
  }
  std::scoped_lock guard(*kPendingLock);
  std::swap(*kAppending, *kCollecting);
}

void DestroyAllPendingObjects() {
  while (!kPending[0].empty() || !kPending[1].empty()) DestroyPendingObjects();
  for (int i : {0, 1}) kPending[i].Free();
}

GUEST_FUNCTION(0x820E01F0, AddRefIfLive);
GUEST_FUNCTION(0x820E1188, ReleaseRef);
GUEST_FUNCTION(0x822134F8, ClearWeakRefs);
GUEST_FUNCTION(0x82213198, DestroyPendingObjects);
GUEST_FUNCTION(0x82213018, LockPendingDestroyList);
GUEST_FUNCTION(0x82213028, UnlockPendingDestroyList);
GUEST_FUNCTION(0x820F4060, RefPtrFromRaw);
GUEST_FUNCTION(0x8212DDD0, RefPtrAssign);
GUEST_ALIAS(0x821A80D0, RefPtrReset, Root::Reset);
GUEST_ALIAS(0x821D04A8, RefPtrInitNull, guest::Construct<Root>);
GUEST_FUNCTION(0x821CFAD0, WeakPtrAssign);
GUEST_ALIAS(0x821CFD58, WeakPtrReset, guest::Destruct<Weak>);
GUEST_ALIAS(0x820EE300, RefCountedDestroy, guest::Destruct<RefCountedObject>);
GUEST_ALIAS(0x820EE350, RefCountedDeletingDtor, guest::Delete<RefCountedObject>);
GUEST_TABLE(RefCountedObject, 0x8200225C);

}  // namespace tavrin
