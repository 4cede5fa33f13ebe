#pragma once

#include "game/scene/definition.h"
#include "game/scene/game_object_base.h"

namespace tavrin {

// An effect or another short-lived thing that was made from a definition, with the children that
// this lists. Use Definition::Spawn to make one.
struct GameObject : Extends<GameObject, GameObjectBase> {
  static constexpr Slot<7, void()> kOnCreated{};
  static constexpr Slot<8, void()> kDeactivate{};

  explicit GameObject(Definition* definition);
  ~GameObject();

  RefPtr<Definition> definition;         // +84
  Be<double> last_update_time;           // +88: of its clock
  Be<float> lifetime;                    // +96: seconds; endless when it isn't above 0
  Be<float> start_time;                  // +100: of its clock
  Vector<RefPtr<GameObject>> children;   // +104: by child entry; null until they are spawned
  Vector<RefPtr<GameObject>> followers;  // +120: children that keep their distance
  Vector<Vector3> follow_offsets;        // +136: that distance
  Be<bool> enabled = true;               // +152: whether particles are spawned
  Be<bool> sound_enabled = true;         // +153
  Vector3 unused_156;
  Be<bool> break_on_update;  // +168: for developers
  Be<float> speed = 1;       // +172: of its particles
  Be<float> strength = 1;    // +176: of what it draws
  Be<bool> alive = true;     // +180: when cleared, its emitters spawn nothing more
  Be<uint8_t> padding_181[3];

  // Once it is placed, before it is started.
  void OnCreated() { Virtual(kOnCreated); }
  void Deactivate() { Virtual(kDeactivate); }

  // Enters a new object in the current screen context, with its first children.
  void Start();
  // False once its definition's lifetime is over.
  bool IsAlive() const;

  // These also set it in all children.
  void SetEnabled(bool enabled);
  void SetSoundEnabled(bool sound_enabled);
  void SetSpeed(float speed);
  void SetStrength(float strength);
};
GUEST_SIZE(GameObject, 184);

// For classes that do more: they call these from their own functions for the slots.
bool GameObjectUpdate(GameObject* object);
void GameObjectDeactivateRecursive(GameObject* object);

// How most definitions spawn: they make, place and start a new object.
template <class T, class D>
RefPtr<GameObject> SpawnObject(D* definition, Vector3 position) {
  const RefPtr<T> object = new T(definition);
  if (!object) return nullptr;
  object->SetPosition(position);
  object->OnCreated();
  object->Start();
  return object;
}

// Their constructors in the function table.
template <class T, class D>
T* ConstructObject(void* storage, RefPtr<D> definition) {
  return ::new (storage) T(definition.get());
}

}  // namespace tavrin
