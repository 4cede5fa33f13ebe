#include "game/scene/game_object_base.h"

#include "game/core/field.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/render_context.h"
#include "game/scene/scene_node.h"
#include "game/scene/screen_context.h"

namespace tavrin {
namespace {

constexpr title::Global<Be<uint32_t>> kNextSerial{0x826A2204};
constexpr title::Global<const Vector3> kNoPlace{0x8270A3C4};  // zeros

Transform* GameObjectGetTransform(const GameObjectBase* object) { return object->transform; }
void GameObjectBaseOnFrame(GameObjectBase*) {}
void GameObjectBaseOnRemoved(GameObjectBase*) {}
bool GameObjectBaseEndsWithRewind(GameObjectBase*) { return false; }

}  // namespace

GameObjectBase::GameObjectBase() {
  serial = (*kNextSerial)++;
  if (const auto context = GetCurrentScreenContext()) clock = context->clock;
}

GameObjectBase::~GameObjectBase() {
  Retire();
  delete transform.get();
}

void GameObjectBase::CreateTransform() { transform = new Transform; }

const Vector3& GameObjectBase::GetPosition() const {
  return transform ? transform->position() : *kNoPlace;
}
const Vector3& GameObjectBase::GetVelocity() const {
  return transform ? transform->velocity : *kNoPlace;
}
const Vector3& GameObjectBase::GetAcceleration() const {
  return transform ? transform->acceleration : *kNoPlace;
}

void GameObjectBase::SetPosition(const Vector3& position) {
  if (transform) transform->position() = position;
}
void GameObjectBase::SetVelocity(const Vector3& velocity) {
  if (transform) transform->velocity = velocity;
}
void GameObjectBase::SetAcceleration(const Vector3& acceleration) {
  if (transform) transform->acceleration = acceleration;
}
void GameObjectBase::SetScale(const Vector3& scale) {
  if (transform) transform->SetScale(scale);
}

void GameObjectBase::AttachNode(RefPtr<SceneNode> node, const char* name) {
  RefPtr<RenderContext> context = FindResource<RenderContext>(name);
  if (context && node) attached_nodes.push_back({std::move(node), std::move(context)});
}

void GameObjectBase::MoveNodes() {
  if (!transform) return;
  for (const NodeAttachment& attached : attached_nodes)
    if (attached.node) attached.node->SetLocal(transform->matrix);
}

void GameObjectBase::Retire() {
  active = false;
  for (const NodeAttachment& attached : attached_nodes)
    if (attached.node) attached.node->active = false;
}

void GameObjectSetNodesVisible(GameObjectBase* object, bool visible) {
  for (const NodeAttachment& attached : object->attached_nodes)
    if (attached.node) attached.node->visible = visible;
}

bool GameObjectBaseUpdate(GameObjectBase* object) {
  if (!object->active) return false;
  ++object->update_count;
  if (object->transform) {
    object->transform->Integrate(static_cast<float>(TimerGetDelta(object->clock)));
    object->MoveNodes();
  }
  object->OnFrame();
  return object->active;
}

GUEST_ALIAS(0x821BB980, GameObjectBaseConstruct, guest::Construct<GameObjectBase>);
GUEST_ALIAS(0x821BBAE0, GameObjectBaseDestruct, guest::Destruct<GameObjectBase>);
GUEST_ALIAS(0x821BAA60, GameObjectCreateTransform, GameObjectBase::CreateTransform);
GUEST_FUNCTION(0x821BAAE0, GameObjectGetTransform);
GUEST_ALIAS(0x821BAAE8, GameObjectGetAttachedNodes, GetField<&GameObjectBase::attached_nodes>);
GUEST_ALIAS(0x821BAB50, GameObjectGetPosition, GameObjectBase::GetPosition);
GUEST_ALIAS(0x821BAB70, GameObjectGetVelocity, GameObjectBase::GetVelocity);
GUEST_ALIAS(0x821BAB90, GameObjectGetAcceleration, GameObjectBase::GetAcceleration);
GUEST_ALIAS(0x821BAB08, GameObjectSetPosition, GameObjectBase::SetPosition);
GUEST_ALIAS(0x821BAB20, GameObjectSetVelocity, GameObjectBase::SetVelocity);
GUEST_ALIAS(0x821BAAF0, GameObjectSetAcceleration, GameObjectBase::SetAcceleration);
GUEST_ALIAS(0x821BAB38, GameObjectSetMatrixScale, GameObjectBase::SetScale);
GUEST_ALIAS(0x821BBDD8, BindServiceType7ByName, GameObjectBase::AttachNode);
GUEST_ALIAS(0x821BABB0, GameObjectSyncAttachedNodes, GameObjectBase::MoveNodes);
GUEST_ALIAS(0x821BAC88, GameObjectDeactivate, GameObjectBase::Retire);
GUEST_FUNCTION(0x821BAD40, GameObjectSetNodesVisible);
GUEST_FUNCTION(0x821BAE00, GameObjectBaseUpdate);
GUEST_TABLE(GameObjectBase, 0x820244D0, {kGetClassRecord, Fn<GetClassRecord<0x826A2208>>},
            {kUpdate, Fn<GameObjectBaseUpdate>}, {kOnFrame, Fn<GameObjectBaseOnFrame>},
            {kSetVisible, Fn<GameObjectSetNodesVisible>}, {kOnRemoved, Fn<GameObjectBaseOnRemoved>},
            {kEndsWithRewind, Fn<GameObjectBaseEndsWithRewind>});

}  // namespace tavrin
