#include "game/scene/camera_follow.h"

#include "game/engine/resource_cache.h"
#include "game/render/camera.h"

namespace tavrin {
namespace {

constexpr Float3 kAxisX{1, 0, 0};
constexpr Vector3 kUp(0, 0, 1);

}  // namespace

void CameraFollow::SetCamera(const char* name) { camera = FindResource<Camera>(name); }

void CameraFollow::SetTarget(Vector3 target) {
  heading = Normalized(Float3(target) - Float3(this->target), kAxisX);
  this->target = target;
}

void CameraFollow::Update() {
  Camera* const camera = this->camera.get();
  if (!camera) return;
  const Float3 position = camera->world.position(), target = this->target;
  const Float3 away{position.x - target.x, position.y - target.y, 0};
  const Float3 direction = Normalized(away, kAxisX);
  const float distance = Length(away);
  Float3 eye = position;
  if (distance < nearest)
    eye = target + direction * nearest;
  else if (distance > farthest)
    eye = target + direction * farthest;
  eye.z = position.z;
  camera->LookAt(eye, this->target, kUp);
}

GUEST_ALIAS(0x821E95E8, InitComponentConstants, guest::Construct<CameraFollow>);
GUEST_ALIAS(0x821E9650, CameraFollowSetCamera, CameraFollow::SetCamera);
GUEST_ALIAS(0x821E9388, CameraFollowSetTarget, CameraFollow::SetTarget);
GUEST_ALIAS(0x821E9470, CameraFollowUpdate, CameraFollow::Update);

}  // namespace tavrin
