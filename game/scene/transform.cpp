#include "game/scene/transform.h"

#include "game/core/field.h"
#include "game/core/title.h"

namespace tavrin {
namespace {

constexpr title::Float kFarAway{0x82024AF0};

Vector3* TransformGetPosition(Transform* transform) { return &transform->position(); }
void TransformSetPosition(Transform* transform, const Vector3* position) {
  transform->position() = *position;
}

}  // namespace

Transform::Transform() { position() = {kFarAway, kFarAway, kFarAway}; }

bool Transform::IsMoving() const {
  return Float3(velocity) != Float3() || Float3(acceleration) != Float3();
}

void Transform::Integrate(float seconds) {
  const Float3 velocity = this->velocity;
  const Float3 gain = Float3(acceleration) * seconds;
  this->velocity = velocity + gain;
  position() = Float3(position()) + velocity * seconds + gain * 0.5f * seconds;
}

void Transform::SetScale(const Vector3& scale) {
  matrix.m[0][0] = scale.x;
  matrix.m[1][1] = scale.y;
  matrix.m[2][2] = scale.z;
}

GUEST_ALIAS(0x821DF1C8, TransformConstruct, guest::Construct<Transform>);
GUEST_FUNCTION(0x821DF0A0, TransformGetPosition);
GUEST_FUNCTION(0x821DF168, TransformSetPosition);
GUEST_ALIAS(0x821DF0A8, TransformGetVelocity, GetField<&Transform::velocity>);
GUEST_ALIAS(0x821DF1A8, TransformSetVelocity, SetField<&Transform::velocity>);
GUEST_ALIAS(0x821DF0B0, TransformGetAcceleration, GetField<&Transform::acceleration>);
GUEST_ALIAS(0x821DF148, TransformSetAcceleration, SetField<&Transform::acceleration>);
GUEST_ALIAS(0x821DF188, MatrixSetScaleDiagonal, Transform::SetScale);
GUEST_ALIAS(0x821DF0B8, TransformIsMoving, Transform::IsMoving);
GUEST_ALIAS(0x821DF248, TransformIntegrate, Transform::Integrate);

}  // namespace tavrin
