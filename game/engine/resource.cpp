#include "game/engine/resource.h"

#include <exception>
#include <mutex>

#include "game/core/globals.h"
#include "game/engine/background_loader.h"
#include "guest/lock.h"

namespace tavrin {
namespace {

using Resources = Vector<RefPtr<Resource>>;

// Two vectors: one receives entries while the main thread works on the other.
struct PendingQueue {
  title::Global<Resources> vectors;
  title::Global<Be<uint32_t>> receiving;
  title::Global<guest::CriticalSection> lock;

  void Add(RefPtr<Resource> resource) const {
    std::scoped_lock guard(*lock);
    vectors[*receiving].push_back(std::move(resource));
  }
  Resources* Take() const {
    std::scoped_lock guard(*lock);
    Resources* const taken = &vectors[*receiving];
    *receiving = 1 - *receiving;
    return taken;
  }
};
constexpr PendingQueue kLoads{{0x8270A320}, {0x8270A2CC}, {0x8270A340}};
constexpr PendingQueue kUnloads{{0x8270A35C}, {0x8270A2D0}, {0x8270A37C}};

void QueuePendingLoad(RefPtr<Resource> resource) { kLoads.Add(std::move(resource)); }
void QueuePendingUnload(RefPtr<Resource> resource) { kUnloads.Add(std::move(resource)); }

int32_t NoKind(Resource*) { return 0; }
void NoStep(Resource*) {}
int32_t NoSourcePath(Resource*, PathBuffer* path) {
  *path = "";
  return 0;
}

}  // namespace

void Resource::SetFileName(const char* name) {
  SetName(name);
  named = true;
}
void Resource::SetReady(bool ready) { this->ready = ready; }
bool Resource::IsReady() const { return ready; }

void Resource::Load(bool load_now) {
  BeginLoad();
  if (load_now)
    FinishLoad();
  else
    QueuePendingLoad(this);
}

void Resource::FinishLoad() {
  CompleteLoad();
  SetReady(true);
}

void TryToLoad(Resource* resource, void (*step)(Resource*)) {
  try {
    step(resource);
  } catch (const std::exception& error) {
    guest::LogError("%s can't be loaded: %s", resource->name(), error.what());
  }
}

void Resource::Unload(bool unload_now) {
  BeginUnload();
  if (unload_now)
    CompleteUnload();
  else
    QueuePendingUnload(this);
}

void ResourceRequestLoad(RefPtr<Resource> resource) {
  if (BackgroundLoader* loader = GetBackgroundLoader())
    loader->Enqueue(std::move(resource));
  else
    resource->Load(true);
}

Resources* TakePendingLoads() { return kLoads.Take(); }
Resources* TakePendingUnloads() { return kUnloads.Take(); }

RELEASE_AT_END(ResetGlobal(kLoads.vectors, 2));
RELEASE_AT_END(ResetGlobal(kUnloads.vectors, 2));
GUEST_ALIAS(0x82214838, ResourceBaseInit, guest::Construct<Resource>);
GUEST_ALIAS(0x822148F8, ResourceBaseDestroy, guest::Destruct<Resource>);
GUEST_ALIAS(0x82214988, ResourceDelete, guest::Delete<Resource>);
GUEST_ALIAS(0x822148E8, ResourceDeleteThunk, DeleteByName);
GUEST_ALIAS(0x82214740, ResourceSetName, Resource::SetFileName);
GUEST_ALIAS(0x82214788, ResourceSetReady, Resource::SetReady);
GUEST_ALIAS(0x822147C0, ResourceIsReady, Resource::IsReady);
GUEST_ALIAS(0x82214D70, ResourceLoad, Resource::Load);
GUEST_ALIAS(0x822147C8, ResourceCompleteLoad, Resource::FinishLoad);
GUEST_ALIAS(0x82214DE0, ResourceUnload, Resource::Unload);
GUEST_FUNCTION(0x82213A48, ResourceRequestLoad);
GUEST_FUNCTION(0x82214608, QueuePendingLoad);
GUEST_FUNCTION(0x822146A8, QueuePendingUnload);
GUEST_FUNCTION(0x822135A8, TakePendingLoads);
GUEST_FUNCTION(0x82213638, TakePendingUnloads);
GUEST_TABLE(Resource, guest::TablePlaces(0x8202F840, 0x8202DA94), {kGetKind, Fn<NoKind>},
            {kCompleteUnload, Fn<NoStep>}, {kCompleteLoad, Fn<NoStep>}, {kBeginLoad, Fn<NoStep>},
            {kBeginUnload, Fn<NoStep>}, {kGetSourcePath, Fn<NoSourcePath>});

}  // namespace tavrin
