#include "game/engine/background_loader.h"

#include <mutex>

#include "game/core/globals.h"
#include "game/engine/name_registry.h"
#include "game/engine/screen_registry.h"

namespace tavrin {
namespace {

constexpr title::Global<RefPtr<BackgroundLoader>> kLoader{0x8270A31C};
constexpr title::Text kName{0x82007E94};
constexpr uint32_t kWorker = 10;

// There may be requests already.
void BackgroundLoaderStart(BackgroundLoader* loader) {
  std::scoped_lock guard(loader->lock);
  loader->working = 0u;
  loader->busy = !loader->queues[0].empty() || !loader->queues[1].empty();
}

void LoadFirstHalf(Resource* resource) { resource->Load(false); }

void BackgroundLoaderUpdate(BackgroundLoader* loader, uint32_t /*frame*/) {
  auto& queue = loader->queues[loader->working & 1];
  for (uint32_t i = 0, count = queue.size(); i < count; ++i)
    TryToLoad(queue[i].get(), LoadFirstHalf);
  queue.clear();
  std::scoped_lock guard(loader->lock);
  loader->working = ~loader->working & 1;
  loader->busy = !loader->queues[loader->working].empty();
}

bool LoaderIsBusy(const BackgroundLoader* loader) { return loader->busy; }

}  // namespace

void BackgroundLoader::Enqueue(RefPtr<Resource> resource) {
  std::scoped_lock guard(lock);
  queues[~working & 1].push_back(std::move(resource));
  busy = true;
}

void CreateResourceLoader() {
  const auto object = GetOrCreateRegisteredObject(kName, kWorker);
  *kLoader = static_cast<BackgroundLoader*>(object.get());
}
BackgroundLoader* GetBackgroundLoader() { return kLoader->get(); }
bool IsLoaderBusy() { return *kLoader && LoaderIsBusy(kLoader->get()); }

RELEASE_AT_END(ResetGlobal(kLoader));
GUEST_ALIAS(0x8221C528, BackgroundLoaderInit, guest::Construct<BackgroundLoader>);
GUEST_ALIAS(0x8221C5E0, BackgroundLoaderDestroy, guest::Destruct<BackgroundLoader>);
GUEST_ALIAS(0x8221C8C0, BackgroundLoaderDelete, guest::Delete<BackgroundLoader>);
GUEST_ALIAS(0x8221C5D0, BackgroundLoaderDeleteAdjust, DeleteByName);
GUEST_ALIAS(0x8221C828, BackgroundLoaderFactory, Create<BackgroundLoader>);
GUEST_FUNCTION(0x8221C508, BackgroundLoaderStart);
GUEST_FUNCTION(0x8221C660, BackgroundLoaderUpdate);
GUEST_ALIAS(0x8221C918, BackgroundLoaderEnqueue, BackgroundLoader::Enqueue);
GUEST_FUNCTION(0x8221C518, LoaderIsBusy);
GUEST_FUNCTION(0x82213AF0, CreateResourceLoader);
GUEST_FUNCTION(0x822137A0, IsLoaderBusy);
GUEST_TABLE(BackgroundLoader, 0x820304F8, {kStart, Fn<BackgroundLoaderStart>},
            {kUpdate, Fn<BackgroundLoaderUpdate>});

}  // namespace tavrin
