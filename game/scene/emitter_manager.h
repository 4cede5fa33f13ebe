#pragma once

#include "game/engine/named_object_base.h"
#include "guest/lock.h"

namespace tavrin {

struct ParticleEmitter;

// Keeps its share of the particle emitters up to date, on a frame worker.
struct EmitterManager : Extends<EmitterManager, NamedObjectBase> {
  ~EmitterManager();

  Vector<RefPtr<ParticleEmitter>> emitters;  // +136
  Vector<RefPtr<ParticleEmitter>> added;     // +152: since the last update
  guest::CriticalSection lock;               // +168: of those
};
GUEST_SIZE(EmitterManager, 196);

RefPtr<NamedObject> CreateEmitterManager();

// Gives it to one of the two managers. Any thread may do so.
void AddParticleEmitter(RefPtr<ParticleEmitter> emitter);

}  // namespace tavrin
