#include "game/scene/screen_context.h"

#include "console/thread.h"
#include "game/core/field.h"
#include "game/core/globals.h"
#include "game/engine/timer_table.h"
#include "game/render/render_context.h"
#include "game/scene/game_object.h"
#include "game/scene/scene_node.h"

namespace tavrin {
namespace {

constexpr title::Global<WeakPtr<ScreenContext>> kCurrent{0x82702FBC};

// The render contexts keep them until they aren't active any more.
void SubmitObjectDrawables(ScreenContext*, RefPtr<GameObjectBase> object) {
  for (const NodeAttachment& attached : object->attached_nodes)
    if (attached.node && attached.context) attached.context->AddDrawable(attached.node.get());
}

// The clock went back: ends all effects.
void ScreenContextRewind(ScreenContext* context) {
  for (uint32_t i = 0; i < context->objects.size(); ++i) {
    const RefPtr<GameObjectBase> object = context->objects[i];
    if (object->EndsWithRewind()) static_cast<GameObject*>(object.get())->Deactivate();
  }
}

}  // namespace

ScreenContext::~ScreenContext() { Clear(); }

void ScreenContext::Update() {
  if (last_time > TimerGetTime(clock)) ScreenContextRewind(this);
  last_time = TimerGetTime(clock);
  SetCurrentScreenContext(this);
  // Objects that join meanwhile are updated from the next frame on.
  for (uint32_t i = 0, count = objects.size(); i < count && i < objects.size();) {
    const RefPtr<GameObjectBase> object = objects[i];
    if (object->Update()) {
      if (object->update_count == 1u) SubmitObjectDrawables(this, object);
      ++i;
    } else {
      object->OnRemoved();
      if (i < objects.size()) objects.erase(objects.begin() + i);
      --count;
    }
  }
}

void ScreenContext::AddObject(RefPtr<GameObjectBase> object) {
  if (console::GetCurrentHardwareThread() != 0) guest::Trap(guest::kIndexTrap);
  object->clock = clock;
  object->update_count = 0u;
  objects.push_back(std::move(object));
}

void ScreenContext::Clear() {
  while (!objects.empty()) {
    const RefPtr<GameObjectBase> object = objects.back();
    objects.pop_back();
    object->OnRemoved();
  }
}

void ScreenContext::SetClock(Clock clock) {
  this->clock = clock;
  for (const auto& object : objects) object->clock = clock;
}

void ScreenContext::SetVisible(bool visible) {
  for (uint32_t i = 0; i < objects.size(); ++i) objects[i]->SetVisible(visible);
}

void ScreenContext::MoveNodes() {
  for (const auto& object : objects) object->MoveNodes();
}

RefPtr<ScreenContext> GetCurrentScreenContext() { return kCurrent->Lock(); }
void SetCurrentScreenContext(RefPtr<ScreenContext> context) { *kCurrent = context.get(); }

GUEST_ALIAS(0x821CFEA8, ScreenContextInit, guest::Construct<ScreenContext>);
GUEST_ALIAS(0x821D0218, ScreenContextDestroy, guest::Destruct<ScreenContext>);
GUEST_ALIAS(0x821D02D0, ScreenContextDelete, guest::Delete<ScreenContext>);
GUEST_ALIAS(0x821CFF50, ScreenContextStaticRecord, GetClassRecord<0x826A22B0>);
GUEST_ALIAS(0x821CFF60, ScreenContextUpdate, ScreenContext::Update);
GUEST_FUNCTION(0x821CFA00, ScreenContextRewind);
GUEST_FUNCTION(0x821CFC00, SubmitObjectDrawables);
GUEST_ALIAS(0x821D0328, ScreenContextAddObject, ScreenContext::AddObject);
GUEST_ALIAS(0x821D0148, ScreenContextClear, ScreenContext::Clear);
GUEST_ALIAS(0x821CF8F8, ScreenContextSetClock, ScreenContext::SetClock);
GUEST_ALIAS(0x821CF868, ScreenContextGetClock, GetField<&ScreenContext::clock>);
GUEST_ALIAS(0x821CF970, ScreenContextBroadcast, ScreenContext::SetVisible);
GUEST_ALIAS(0x821CF870, ScreenContextSyncTransforms, ScreenContext::MoveNodes);
GUEST_FUNCTION(0x821CFBB0, GetCurrentScreenContext);
GUEST_ALIAS(0x821CFD68, PublishScreenContextRef, SetCurrentScreenContext);
GUEST_TABLE(ScreenContext, 0x82026FB0, {kGetClassRecord, Fn<GetClassRecord<0x826A22B0>>});
RELEASE_AT_END(ResetGlobal(kCurrent));

}  // namespace tavrin
