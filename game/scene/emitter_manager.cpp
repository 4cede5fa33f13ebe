#include "game/scene/emitter_manager.h"

#include <mutex>

#include "console/random.h"
#include "game/core/globals.h"
#include "game/engine/name_registry.h"
#include "game/scene/particle_emitter.h"

namespace tavrin {
namespace {

constexpr title::Text kNames[] = {{0x82007C8C}, {0x82007C7C}};
constexpr title::Global<WeakPtr<EmitterManager>> kManagers{0x82703018};

void EmitterManagerAdd(EmitterManager* manager, RefPtr<ParticleEmitter> emitter) {
  std::scoped_lock guard(manager->lock);
  manager->added.push_back(std::move(emitter));
}

void EmitterManagerUpdate(EmitterManager* manager, uint32_t) {
  auto& emitters = manager->emitters;
  {
    std::scoped_lock guard(manager->lock);
    for (const auto& emitter : manager->added) emitters.push_back(emitter);
    manager->added.clear();
  }
  for (uint32_t i = 0; i < emitters.size();) {
    if (emitters[i]->IsAlive()) {
      ParticleEmitterUpdate(emitters[i].get());
      ++i;
    } else {
      emitters.erase(emitters.begin() + i);
    }
  }
}

}  // namespace

EmitterManager::~EmitterManager() = default;

RefPtr<NamedObject> CreateEmitterManager() { return new EmitterManager; }

void AddParticleEmitter(RefPtr<ParticleEmitter> emitter) {
  if (kManagers[0].IsNull())
    for (int i = 0; i < 2; ++i)
      kManagers[i] = static_cast<EmitterManager*>(FindRegisteredObject(kNames[i]).get());
  const RefPtr<EmitterManager> manager = kManagers[console::Rand() % 2].Lock();
  if (manager) EmitterManagerAdd(manager.get(), std::move(emitter));
}

GUEST_ALIAS(0x821DE6C0, EmitterManagerCtor, guest::Construct<EmitterManager>);
GUEST_ALIAS(0x821DE7A0, EmitterManagerDtor, guest::Destruct<EmitterManager>);
GUEST_ALIAS(0x821DE8E8, EmitterManagerDelete, guest::Delete<EmitterManager>);
GUEST_ALIAS(0x821DE790, EmitterManagerDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x821DE850, CreateEmitterManager);
GUEST_FUNCTION(0x821DEB30, EmitterManagerAdd);
GUEST_FUNCTION(0x821DE938, EmitterManagerUpdate);
GUEST_TABLE(EmitterManager, 0x82029990, {kUpdate, Fn<EmitterManagerUpdate>});
RELEASE_AT_END(ResetGlobal(kManagers, 2));

}  // namespace tavrin
