#include "game/engine/name_registry.h"

#include <mutex>

#include "game/core/globals.h"
#include "game/engine/frame_worker.h"
#include "game/engine/path_buffer.h"
#include "game/engine/screen_registry.h"

namespace tavrin {
namespace {

constexpr title::Global<NameRegistry> kRegistry{0x8270A870};
constexpr title::Global<guest::CriticalSection> kLock{0x8270A88C};
constexpr title::Global<Ptr<void>> kGlobalStream{0x8270A8AC};

void LockNameRegistry() { kLock->lock(); }
void UnlockNameRegistry() { kLock->unlock(); }

// The game never sets it, so the code that would read from it is left out.
void* GetGlobalStream() { return *kGlobalStream; }

}  // namespace

NameRegistry* GetNameRegistry() { return kRegistry; }
guest::CriticalSection& NameRegistryLock() { return *kLock; }

RefPtr<NamedObjectBase> FindRegisteredObject(const char* name) {
  if (!name || std::string_view(name).size() >= PathBuffer::capacity()) return nullptr;
  PathBuffer key;
  MakePathKey(name, &key);
  std::scoped_lock guard(*kLock);
  const auto entry = kRegistry->find(std::string_view(key));
  return entry == kRegistry->end() ? nullptr : entry->value;
}

void RegisterAndAttachObject(RefPtr<NamedObjectBase> object, uint32_t worker) {
  std::scoped_lock guard(*kLock);  // also for the list of workers
  FrameWorker* const frame_worker = GetFrameWorker(worker);
  if (!object) return;
  kRegistry->insert(String(object->name()), object);
  if (frame_worker) frame_worker->AddObject(std::move(object));
}

void DetachFromFrameWorkers(RefPtr<NamedObjectBase> object) {
  std::scoped_lock guard(*kLock);
  for (FrameWorker* worker : GetFrameWorkers()) worker->QueueRemoval(object);
}

RefPtr<NamedObjectBase> CreateRegisteredObject(const char* name, const char* class_name,
                                               uint32_t worker) {
  std::scoped_lock guard(*kLock);
  if (FindRegisteredObject(name)) return nullptr;
  const RefPtr<NamedObject> made = CreateNamedObjectByClassName(class_name);
  RefPtr<NamedObjectBase> object = static_cast<NamedObjectBase*>(made.get());
  if (!object) return nullptr;
  object->SetName(name);
  RegisterAndAttachObject(object, worker);
  return object;
}

RefPtr<NamedObjectBase> GetOrCreateRegisteredObject(const char* name, uint32_t worker) {
  std::scoped_lock guard(*kLock);
  if (auto object = FindRegisteredObject(name)) return object;
  return CreateRegisteredObject(name, name, worker);
}

void PurgeNameRegistry() {
  std::scoped_lock guard(*kLock);
  for (auto entry = kRegistry->begin(); entry != kRegistry->end();) {
    if (entry->value->reference_count == 1)
      entry = kRegistry->erase(entry);
    else
      ++entry;
  }
}

RELEASE_AT_END(ResetGlobal(kRegistry));
GUEST_FUNCTION(0x82219E70, GetNameRegistry);
GUEST_FUNCTION(0x82219E80, LockNameRegistry);
GUEST_FUNCTION(0x82219E90, UnlockNameRegistry);
GUEST_FUNCTION(0x8221A428, FindRegisteredObject);
GUEST_FUNCTION(0x8221A610, DetachFromFrameWorkers);
GUEST_FUNCTION(0x8221A750, RegisterAndAttachObject);
GUEST_FUNCTION(0x8221A9A8, CreateRegisteredObject);
GUEST_FUNCTION(0x8221AB00, GetOrCreateRegisteredObject);
GUEST_FUNCTION(0x8221AC18, PurgeNameRegistry);
GUEST_FUNCTION(0x8221C4F8, GetGlobalStream);

}  // namespace tavrin
