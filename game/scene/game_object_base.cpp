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
  GameObjectDeactivate(this);
  delete transform.get();
}

void GameObjectCreateTransform(GameObjectBase* object) { object->transform = new Transform; }

const Vector3& GameObjectGetPosition(const GameObjectBase* object) {
  return object->transform ? object->transform->position() : *kNoPlace;
}
const Vector3& GameObjectGetVelocity(const GameObjectBase* object) {
  return object->transform ? object->transform->velocity : *kNoPlace;
}
const Vector3& GameObjectGetAcceleration(const GameObjectBase* object) {
  return object->transform ? object->transform->acceleration : *kNoPlace;
}

void GameObjectSetPosition(GameObjectBase* object, const Vector3& position) {
  if (object->transform) object->transform->position() = position;
}
void GameObjectSetVelocity(GameObjectBase* object, const Vector3& velocity) {
  if (object->transform) object->transform->velocity = velocity;
}
void GameObjectSetAcceleration(GameObjectBase* object, const Vector3& acceleration) {
  if (object->transform) object->transform->acceleration = acceleration;
}
void GameObjectSetScale(GameObjectBase* object, const Vector3& scale) {
  if (object->transform) TransformSetScale(object->transform, scale);
}

void GameObjectAttachNode(GameObjectBase* object, RefPtr<SceneNode> node, const char* name) {
  RefPtr<RenderContext> context = FindResource<RenderContext>(name);
  if (context && node) object->attached_nodes.push_back({std::move(node), std::move(context)});
}

void GameObjectSyncAttachedNodes(GameObjectBase* object) {
  if (!object->transform) return;
  for (const NodeAttachment& attached : object->attached_nodes)
    if (attached.node) attached.node->SetLocal(object->transform->matrix);
}

void GameObjectDeactivate(GameObjectBase* object) {
  object->active = false;
  for (const NodeAttachment& attached : object->attached_nodes)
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
    TransformIntegrate(object->transform, static_cast<float>(TimerGetDelta(object->clock)));
    GameObjectSyncAttachedNodes(object);
  }
  object->OnFrame();
  return object->active;
}

GUEST_ALIAS(0x821BB980, GameObjectBaseConstruct, guest::Construct<GameObjectBase>);
GUEST_ALIAS(0x821BBAE0, GameObjectBaseDestruct, guest::Destruct<GameObjectBase>);
GUEST_FUNCTION(0x821BAA60, GameObjectCreateTransform);
GUEST_FUNCTION(0x821BAAE0, GameObjectGetTransform);
GUEST_ALIAS(0x821BAAE8, GameObjectGetAttachedNodes, GetField<&GameObjectBase::attached_nodes>);
GUEST_FUNCTION(0x821BAB50, GameObjectGetPosition);
GUEST_FUNCTION(0x821BAB70, GameObjectGetVelocity);
GUEST_FUNCTION(0x821BAB90, GameObjectGetAcceleration);
GUEST_FUNCTION(0x821BAB08, GameObjectSetPosition);
GUEST_FUNCTION(0x821BAB20, GameObjectSetVelocity);
GUEST_FUNCTION(0x821BAAF0, GameObjectSetAcceleration);
GUEST_ALIAS(0x821BAB38, GameObjectSetMatrixScale, GameObjectSetScale);
GUEST_ALIAS(0x821BBDD8, BindServiceType7ByName, GameObjectAttachNode);
GUEST_FUNCTION(0x821BABB0, GameObjectSyncAttachedNodes);
GUEST_FUNCTION(0x821BAC88, GameObjectDeactivate);
GUEST_FUNCTION(0x821BAD40, GameObjectSetNodesVisible);
GUEST_FUNCTION(0x821BAE00, GameObjectBaseUpdate);
GUEST_TABLE(GameObjectBase, 0x820244D0, {kGetClassRecord, Fn<GetClassRecord<0x826A2208>>},
            {kUpdate, Fn<GameObjectBaseUpdate>}, {kOnFrame, Fn<GameObjectBaseOnFrame>},
            {kSetVisible, Fn<GameObjectSetNodesVisible>}, {kOnRemoved, Fn<GameObjectBaseOnRemoved>},
            {kEndsWithRewind, Fn<GameObjectBaseEndsWithRewind>});

}  // namespace tavrin
