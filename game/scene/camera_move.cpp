#include "game/scene/camera_move.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "game/core/cubic_curve.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/scene/camera_shake.h"

namespace tavrin {
namespace {

constexpr float kDegrees = std::numbers::pi_v<float> / 180;
constexpr title::Global<Ptr<CameraMoveObject>> kActive{0x82702F90};  // not owned
constexpr title::Global<Be<bool>> kEnabled{0x826A2248};

constexpr KeyField<CameraMoveDefinition> kFields[] = {
    {0x820104D4, Field<&CameraMoveDefinition::duration>},
    {0x82022C48, Field<&CameraMoveDefinition::follow_object>},
    {0x82022C38, Field<&CameraMoveDefinition::use_zoom>},
    {0x82022C20, Field<&CameraMoveDefinition::follow_factor>},
    {0x82022C10, Field<&CameraMoveDefinition::zoom_angle>},
};

Float3 PositionWithoutShake(const Camera* camera) {
  return Float3(camera->world.position()) - GetCameraShake();
}
void PlaceCamera(Camera* camera, Float3 position) {
  camera->SetPosition(position + GetCameraShake());
}

void GiveCameraBack(CameraMoveObject* move) {
  move->camera->SetWorld(move->home);
  PlaceCamera(move->camera.get(), move->home.position());
  move->camera->SetFieldOfView(move->home_view);
  *kActive = nullptr;
}

void TakeCamera(CameraMoveObject* move) {
  const Camera& camera = *move->camera;
  move->start_position = PositionWithoutShake(&camera);
  move->start_view = +camera.field_of_view;
  if (const CameraMoveObject* const other = *kActive) {
    move->home = other->home;
    move->home_position = other->home_position;
    move->home_view = other->home_view;
  } else {
    move->home = camera.world;
    move->home.position() = move->home_position = move->start_position;
    move->home_view = +camera.field_of_view;
  }
  move->target_view = +move->home_view;
  *kActive = move;
}

void ChooseTarget(CameraMoveObject* move) {
  const CameraMoveDefinition& definition = *move->move_definition;
  move->target_position = move->home_position;
  if (definition.follow_object) {
    const Float3 way = Float3(move->GetPosition()) - Float3(move->home_position);
    const Float3 right = move->camera->world.row(0), up = move->camera->world.row(1);
    move->target_position =
        Float3(move->home_position) +
        (right * Dot(way, right) + up * Dot(way, up)) * definition.follow_factor;
  }
  move->target_view = definition.use_zoom ? definition.zoom_angle * kDegrees : +move->home_view;
}

bool CameraMoveObjectUpdate(CameraMoveObject* move) {
  if (*kActive != move) {
    move->Deactivate();
  } else {
    if (move->update_count == 0u) ChooseTarget(move);
    if (TimerGetTime(move->clock) > move->start_time + move->lifetime) GiveCameraBack(move);
  }
  return GameObjectUpdate(move);
}

// Raises the camera as far as it takes to keep the frame point in the picture.
Float3 KeepInFrame(const CameraMoveObject& move, Float3 position, float field_of_view) {
  const Float3 up = move.camera->world.row(1), back = move.camera->world.row(2);
  const Float3 from_point = position - Float3(move.frame_point);
  const float height = Dot(from_point, up);
  const float least = std::tan(field_of_view * 0.5f) * Dot(from_point, back);
  return height < least ? position + up * (least - height) : position;
}

void CameraMoveObjectApply(CameraMoveObject* move) {
  if (*kActive != move) return;
  const auto time = static_cast<float>(TimerGetTime(move->clock));
  const float duration = move->move_definition->duration;
  const auto share = [&](float seconds) { return duration > 0 ? seconds / duration : 1; };
  const float there = share(time - move->start_time);
  const bool arrives = there < 1;
  const float way = EvalSmoothCurve(
      arrives ? std::max(there, 0.0f)
              : std::clamp(share(move->start_time + move->lifetime - time), 0.0f, 1.0f));
  const float from_view = arrives ? move->start_view : move->home_view;
  const Float3 from = arrives ? move->start_position : move->home_position;
  const float view = from_view + way * (move->target_view - from_view);
  const Float3 position = from + (Float3(move->target_position) - from) * way;
  if (TimerIsPaused(move->clock)) return;
  PlaceCamera(move->camera.get(), KeepInFrame(*move, position, view));
  move->camera->SetFieldOfView(view);
}

void CameraMoveObjectDeactivate(CameraMoveObject* move) {
  if (*kActive == move) GiveCameraBack(move);
  GameObjectDeactivateRecursive(move);
}

}  // namespace

bool CameraMoveDefinition::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<Definition>(file, this, kFields);
}

CameraMoveObject::CameraMoveObject(CameraMoveDefinition* from)
    : Extends(from), move_definition(from) {
  if (*kEnabled) camera = FindResource<Camera>(kSceneCamera);
  if (camera) TakeCamera(this);
}

CameraMoveObject::~CameraMoveObject() {
  if (*kActive == this) GiveCameraBack(this);
}

void CameraMoveSetEnabled(bool enabled) { *kEnabled = enabled; }

void CameraMoveSetLifetime(float seconds) {
  CameraMoveObject* const move = *kActive;
  if (!move || move->update_count != 0u) return;
  const float duration = move->move_definition->duration;
  move->lifetime = std::max(duration * 2, duration + seconds);
}

GUEST_ALIAS(0x821C7D50, CameraMoveDefinitionCtor, guest::Construct<CameraMoveDefinition>);
GUEST_ALIAS(0x821C80C8, CameraMoveDefinitionLoad, LoadDefinitionFields<CameraMoveDefinition>);
GUEST_ALIAS(0x821B3E00, ReadCameraMoveKeys, CameraMoveDefinition::ReadFields);
GUEST_ALIAS(0x821B4BF8, ReadCameraMoveFile, ReadAllFields<CameraMoveDefinition>);
GUEST_ALIAS(0x821B5700, CreateCameraMoveDefinition, CreateDefinition<CameraMoveDefinition>);
GUEST_ALIAS(0x821C7DD8, CreateCameraMoveObject,
            SpawnObject<CameraMoveObject, CameraMoveDefinition>);
GUEST_ALIAS(0x821C79E8, CameraMoveObjectCtor,
            ConstructObject<CameraMoveObject, CameraMoveDefinition>);
GUEST_ALIAS(0x821C77D0, CameraMoveObjectDtor, guest::Destruct<CameraMoveObject>);
GUEST_ALIAS(0x821C7D00, CameraMoveObjectDelete, guest::Delete<CameraMoveObject>);
GUEST_FUNCTION(0x821C6F48, CameraMoveSetEnabled);
GUEST_FUNCTION(0x821C7090, CameraMoveSetLifetime);
GUEST_FUNCTION(0x821C70F0, CameraMoveObjectUpdate);
GUEST_FUNCTION(0x821C7330, CameraMoveObjectApply);
GUEST_FUNCTION(0x821C76B0, CameraMoveObjectDeactivate);
GUEST_ALIAS(0x821C78C8, EffectObjectStaticRecord1, GetClassRecord<0x826A224C>);
GUEST_ALIAS(0x821C79D0, EffectObjectStaticRecord2, GetClassRecord<0x826A2260>);
GUEST_ALIAS(0x821C7DC0, EffectObjectStaticRecord3, GetClassRecord<0x826A2274>);
GUEST_ALIAS(0x821C7F40, EffectObjectStaticRecord4, GetClassRecord<0x826A2284>);
GUEST_TABLE(CameraMoveDefinition, 0x82025C00,
            {kSpawn, Fn<SpawnObject<CameraMoveObject, CameraMoveDefinition>>},
            {kLoadFromFile, Fn<LoadDefinitionFields<CameraMoveDefinition>>});
GUEST_TABLE(CameraMoveObject, 0x82025A60, {kUpdate, Fn<CameraMoveObjectUpdate>},
            {kOnFrame, Fn<CameraMoveObjectApply>}, {kDeactivate, Fn<CameraMoveObjectDeactivate>});

}  // namespace tavrin
