#include "game/scene/game_object.h"

#include "console/debugger.h"
#include "game/core/field.h"
#include "game/core/random.h"
#include "game/data/settings_object.h"
#include "game/engine/display_size.h"
#include "game/engine/timer_table.h"
#include "game/scene/screen_context.h"

namespace tavrin {
namespace {

constexpr title::Float kNotStarted{0x8200A7D0};

// A random direction in the cone of the entry, at a random speed.
void ChildEntrySpawnVelocity(const ChildEntry* entry, Vector3* velocity) {
  const Float3 direction = RandomDirectionInCone(entry->cone_axis, entry->cone_angle);
  *velocity =
      direction * (entry->speed_min + RandomFloat() * (entry->speed_max - entry->speed_min));
}

// Spawns the child of an entry, if that is possible now.
void SpawnChild(GameObject* parent, uint32_t index, Float3 origin) {
  ChildEntry entry = parent->definition->child_entries[index];  // the list may change meanwhile
  if (parent->definition->unit_scale) {
    entry.offset = Float3(entry.offset) * kPixel;
    entry.speed_min *= kPixel;
    entry.speed_max *= kPixel;
  }
  Vector3 velocity;
  ChildEntrySpawnVelocity(&entry, &velocity);
  const RefPtr<GameObject> child = entry.definition->Spawn(origin + Float3(entry.offset));
  if (!child) return;
  child->SetVelocity(velocity);
  child->SetAcceleration(entry.acceleration);
  parent->children[index] = child;
  if (!entry.follow_parent) return;
  parent->followers.push_back(child);
  parent->follow_offsets.push_back(entry.offset);
}

bool IsWaiting(const GameObject* object, uint32_t index) {
  const auto& entries = object->definition->child_entries;
  return !object->children[index] && index < entries.size() && entries[index].definition;
}

void SpawnDelayedChildren(GameObject* object) {
  for (uint32_t i = 0; i < object->children.size(); ++i) {
    if (!IsWaiting(object, i)) continue;
    const ChildEntry& entry = object->definition->child_entries[i];
    const float time = object->start_time + entry.delay;
    if (time <= object->last_update_time || time > TimerGetTime(object->clock)) continue;
    SpawnChild(object, i, object->GetPosition());
  }
}

template <auto kField, class T>
void SetRecursive(GameObject* object, T value) {
  object->*kField = value;
  for (uint32_t i = 0; i < object->children.size(); ++i)
    if (GameObject* const child = object->children[i].get()) SetRecursive<kField>(child, value);
}

void GameObjectOnCreated(GameObject*) {}
void GameObjectClearAlive(GameObject* object) { object->alive = false; }
bool GameObjectEndsWithRewind(GameObject*) { return true; }

}  // namespace

GameObject::GameObject(Definition* from)
    : definition(from), lifetime(from->lifetime), start_time(kNotStarted) {
  CreateTransform();
}

GameObject::~GameObject() = default;

void GameObject::Start() {
  const Definition& definition = *this->definition;
  if (definition.break_on_start) console::BreakIntoDebugger();
  // An object that never runs must not keep others waiting for its end.
  alive = false;
  if (!GetSettings()->objects_enabled || TimerIsFrozenThisFrame(clock)) return;
  start_time = static_cast<float>(TimerGetTime(clock));
  const RefPtr<ScreenContext> context = GetCurrentScreenContext();
  if (!context) return;
  alive = true;
  context->AddObject(this);

  const auto& entries = definition.child_entries;
  if (!entries.empty()) children.resize(entries.size());
  for (uint32_t i = 0; i < children.size(); ++i) {
    if (!IsWaiting(this, i) || entries[i].delay != 0) continue;
    SpawnChild(this, i, entries[i].absolute ? Float3() : Float3(GetPosition()));
  }
}

bool GameObjectUpdate(GameObject* object) {
  if (object->break_on_update) console::BreakIntoDebugger();
  SpawnDelayedChildren(object);
  if (object->lifetime > 0 && TimerGetTime(object->clock) > object->start_time + object->lifetime)
    object->Deactivate();
  const bool stays = GameObjectBaseUpdate(object);
  for (uint32_t i = 0; i < object->followers.size(); ++i)
    object->followers[i]->SetPosition(Float3(object->GetPosition()) +
                                      Float3(object->follow_offsets[i]));
  object->last_update_time = TimerGetTime(object->clock);
  return stays;
}

bool GameObject::IsAlive() const {
  if (!alive) return false;
  const float longest = definition->lifetime;
  return longest < 0 || start_time + longest > TimerGetTime(clock);
}

void GameObjectDeactivateRecursive(GameObject* object) {
  for (uint32_t i = 0; i < object->children.size(); ++i)
    if (GameObject* const child = object->children[i].get()) child->Deactivate();
  object->Retire();
  object->alive = false;
}

void GameObject::SetEnabled(bool enabled) { SetRecursive<&GameObject::enabled>(this, enabled); }
void GameObject::SetSoundEnabled(bool sound_enabled) {
  SetRecursive<&GameObject::sound_enabled>(this, sound_enabled);
}
void GameObject::SetSpeed(float speed) { SetRecursive<&GameObject::speed>(this, speed); }
void GameObject::SetStrength(float strength) {
  SetRecursive<&GameObject::strength>(this, strength);
}

GUEST_ALIAS(0x821B9CD0, GameObjectConstruct, ConstructObject<GameObject, Definition>);
GUEST_ALIAS(0x821B9ED8, GameObjectDestruct, guest::Destruct<GameObject>);
GUEST_ALIAS(0x821B9FD8, GameObjectDelete, guest::Delete<GameObject>);
GUEST_ALIAS(0x821B99A0, GameObjectGetDefinition, GetField<&GameObject::definition>);
GUEST_ALIAS(0x821B9EC0, GameObjectGetTypeRecord, GetClassRecord<0x826A21F4>);
GUEST_FUNCTION(0x821B9048, ChildEntrySpawnVelocity);
GUEST_ALIAS(0x821BA030, GameObjectStart, GameObject::Start);
GUEST_FUNCTION(0x821BA530, GameObjectUpdate);
GUEST_ALIAS(0x821B96C0, GameObjectIsAlive, GameObject::IsAlive);
GUEST_FUNCTION(0x821B9488, GameObjectDeactivateRecursive);
GUEST_FUNCTION(0x821B9038, GameObjectClearAlive);
GUEST_ALIAS(0x821B9318, GameObjectSetEnabledRecursive, GameObject::SetEnabled);
GUEST_ALIAS(0x821B93D0, GameObjectSetSecondaryEnabledRecursive, GameObject::SetSoundEnabled);
GUEST_ALIAS(0x821B9740, GameObjectSetSecondaryFactorRecursive, GameObject::SetSpeed);
GUEST_ALIAS(0x821B9800, GameObjectSetFactorRecursive, GameObject::SetStrength);
GUEST_TABLE(GameObject, 0x82024010, {kGetClassRecord, Fn<GetClassRecord<0x826A21F4>>},
            {kUpdate, Fn<GameObjectUpdate>}, {kOnRemoved, Fn<GameObjectClearAlive>},
            {kEndsWithRewind, Fn<GameObjectEndsWithRewind>}, {kOnCreated, Fn<GameObjectOnCreated>},
            {kDeactivate, Fn<GameObjectDeactivateRecursive>});

}  // namespace tavrin
