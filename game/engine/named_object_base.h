#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/string_holder.h"
#include "game/core/vector.h"

namespace tavrin {

// The name as a second base of an object, which can be deleted through either.
struct ObjectName : Extends<ObjectName, StringHolder> {};

// A counted object that is known by its name.
struct NamedObject : Extends<NamedObject, RefCountedObject>, ObjectName {
  using Base = RefCountedObject;
  using Second = ObjectName;
  using RefCountedObject::kDeleteSlot;
  using RefCountedObject::SetTable;
  using RefCountedObject::operator delete;

  void SetName(const char* name) { StringHolderSet(this, name); }
};
GUEST_SIZE(NamedObject, 56);
GUEST_OFFSET(NamedObject, name_table, 48);

// What guest::Delete does, for whoever has only the name.
void* DeleteByName(ObjectName* name, uint32_t flags);

// A named object that a frame worker keeps up to date, with the ones below it: screens and
// services.
struct NamedObjectBase : Extends<NamedObjectBase, NamedObject> {
  static constexpr Slot<2, void()> kStart{};
  static constexpr Slot<3, void(uint32_t)> kUpdate{};

  Be<uint32_t> interval;                  // +56: frames from one update to the next
  Be<uint32_t> last_update;               // +60: frame number
  Vector<Ptr<NamedObjectBase>> children;  // +64: not owned
  Atomic<float> update_rate;              // +80: how many updates a second would hold
  Be<uint32_t> sample;
  Be<float> samples[10];     // +88
  Atomic<bool> started;      // +128: other threads wait for it
  Be<uint32_t> passes = 0u;  // +132

  void Start() { Virtual(kStart); }
  void Update(uint32_t frame) { Virtual(kUpdate, frame); }
};
GUEST_SIZE(NamedObjectBase, 136);

// Children first, then the object.
void StartObjectTree(NamedObjectBase* object);
// Leaves out an object that isn't due, and what is below it.
void UpdateObjectTree(NamedObjectBase* object, uint32_t frame);

}  // namespace tavrin
