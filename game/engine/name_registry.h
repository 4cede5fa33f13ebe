#pragma once

#include "game/core/map.h"
#include "game/core/string.h"
#include "game/engine/named_object_base.h"
#include "guest/lock.h"

namespace tavrin {

// The objects that live under a name: screens and services. Each belongs to a frame worker (see
// frame_worker.h). Letter case and the kind of slashes don't matter.
RefPtr<NamedObjectBase> FindRegisteredObject(const char* name);
void RegisterAndAttachObject(RefPtr<NamedObjectBase> object, uint32_t worker);
// Its workers drop the object at the end of their next pass. The registry drops it when nobody else
// holds it any more.
void DetachFromFrameWorkers(RefPtr<NamedObjectBase> object);

// A new object of a class, which derives from NamedObjectBase; empty when the name is taken or the
// class unknown.
RefPtr<NamedObjectBase> CreateRegisteredObject(const char* name, const char* class_name,
                                               uint32_t worker);
// The object of that name, or a new one of the class called so.
RefPtr<NamedObjectBase> GetOrCreateRegisteredObject(const char* name, uint32_t worker);

// Drops the objects that only the registry still holds. Main thread, once a frame.
void PurgeNameRegistry();

// To walk through all objects in the order of their names, with the lock held.
using NameRegistry = Map<String, RefPtr<NamedObjectBase>>;
NameRegistry* GetNameRegistry();
guest::CriticalSection& NameRegistryLock();

}  // namespace tavrin
