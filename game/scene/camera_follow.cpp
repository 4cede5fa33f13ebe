#include "game/scene/camera_follow.h"

#include "game/engine/resource_cache.h"
#include "game/render/camera.h"

namespace tavrin {
namespace {

constexpr Float3 kAxisX{1, 0, 0};
constexpr Vector3 kUp(0, 0, 1);

}  // namespace

void CameraFollowSetCamera(CameraFollow* follow, const char* name) {
  follow->camera = FindResource<Camera>(name);
}

void CameraFollowSetTarget(CameraFollow* follow, Vector3 target) {
  follow->heading = Normalized(Float3(target) - Float3(follow->target), kAxisX);
  follow->target = target;
}

void CameraFollowUpdate(CameraFollow* follow) {
  Camera* const camera = follow->camera.get();
  if (!camera) return;
  const Float3 position = camera->world.position(), target = follow->target;
  const Float3 away{position.x - target.x, position.y - target.y, 0};
  const Float3 direction = Normalized(away, kAxisX);
  const float distance = Length(away);
  Float3 eye = position;
  if (distance < follow->nearest)
    eye = target + direction * follow->nearest;
  else if (distance > follow->farthest)
    eye = target + direction * follow->farthest;
  eye.z = position.z;
  const Vector3 place = eye;
  camera->LookAt(&place, &follow->target, &kUp);
}

GUEST_ALIAS(0x821E95E8, InitComponentConstants, guest::Construct<CameraFollow>);
GUEST_FUNCTION(0x821E9650, CameraFollowSetCamera);
GUEST_FUNCTION(0x821E9388, CameraFollowSetTarget);
GUEST_FUNCTION(0x821E9470, CameraFollowUpdate);

}  // namespace tavrin
