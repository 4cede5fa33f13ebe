#include "game/engine/named_object_base.h"

#include <exception>

#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

void NoStart(NamedObjectBase*) {}
void NoUpdate(NamedObjectBase*, uint32_t) {}

void NoteDuration(NamedObjectBase* object, uint64_t ticks) {
  const double seconds = TimerTicksToSeconds(static_cast<int64_t>(ticks));
  object->samples[object->sample] = static_cast<float>(1 / seconds);
  object->sample = (object->sample + 1) % 10;
  float sum = 0;
  for (float sample : object->samples) sum += sample;
  object->update_rate = sum * 0.1f;
}

}  // namespace

void* DeleteByName(ObjectName* name, uint32_t flags) {
  auto* const object = static_cast<NamedObject*>(name);
  object->Delete(flags);
  return object;
}

void StartObjectTree(NamedObjectBase* object) {
  object->passes = 0u;
  for (uint32_t i = 0, count = object->children.size(); i < count; ++i)
    StartObjectTree(object->children[i]);
  try {
    object->Start();
  } catch (const std::exception& error) {
    guest::LogError("%s can't be started: %s", object->name(), error.what());
  }
  object->started = true;  // also after a failure: others wait for it
}

void UpdateObjectTree(NamedObjectBase* object, uint32_t frame) {
  ++object->passes;
  if (frame < object->last_update) object->last_update = 0u;  // the frame count has begun again
  if (frame < object->interval + object->last_update) return;
  const uint64_t start = TimerNowTicks();
  try {
    for (uint32_t i = 0, count = object->children.size(); i < count; ++i)
      UpdateObjectTree(object->children[i], frame);
    object->Update(frame);
  } catch (const std::exception& error) {
    guest::LogError("%s can't be updated: %s", object->name(), error.what());
  }
  NoteDuration(object, TimerNowTicks() - start);
  object->last_update = frame;
}

GUEST_ALIAS(0x8221F260, NamedObjectBaseInit, guest::Construct<NamedObjectBase>);
GUEST_ALIAS(0x8221F1A0, NamedObjectBaseDestroy, guest::Destruct<NamedObjectBase>);
GUEST_FUNCTION(0x8221EE68, StartObjectTree);
GUEST_FUNCTION(0x8221EF18, UpdateObjectTree);
GUEST_TABLE(NamedObjectBase, 0x820309A0, {kStart, Fn<NoStart>}, {kUpdate, Fn<NoUpdate>});
GUEST_TABLE(ObjectName, 0, {kDelete, Fn<DeleteByName>});

}  // namespace tavrin
