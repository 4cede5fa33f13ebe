#include "game/render/camera.h"

#include "console/matrix.h"
#include "game/core/field.h"
#include "game/core/title.h"
#include "game/engine/resource_cache.h"

namespace tavrin {
namespace {

constexpr title::Float kFar{0x82017BD4}, kFieldOfView{0x82028310}, kAspect{0x8202DA90};

void UpdateView(Camera* camera) { camera->view = Inverse(camera->world); }

void UpdatePerspective(Camera* camera) {
  camera->kind = Camera::Projection::kPerspective;
  console::BuildFovProjectionMatrix(camera->projection.m, camera->field_of_view, camera->aspect,
                                    camera->near, camera->far);
}

Float3 Normalised(Float3 v) { return v * (1.0f / Length(v)); }

template <int kRow>
const Vector3* GetRow(const Camera* camera) {
  return &camera->world.row(kRow);
}

void CameraSetLookDirection(Camera* camera, const Vector3& position, const Vector3& direction,
                            const Vector3& up) {
  const Float3 z = Normalised(direction * -1.0f);
  const Float3 x = Normalised(Cross(up, z));
  const Float3 y = Normalised(Cross(z, x));
  Matrix& world = camera->world;
  world.row(0) = x;
  world.row(1) = y;
  world.row(2) = z;
  world.position() = position;
  UpdateView(camera);
}

}  // namespace

Camera::Camera() : near(1), far(+kFar), field_of_view(+kFieldOfView), aspect(+kAspect), height(1) {
  UpdatePerspective(this);
}

void Camera::SetPosition(const Vector3& position) {
  world.position() = position;
  UpdateView(this);
}

void Camera::SetWorld(const Matrix& world) {
  this->world = world;
  UpdateView(this);
}

void Camera::LookAt(const Vector3& eye, const Vector3& target, const Vector3& up) {
  CameraSetLookDirection(this, eye, Float3(target) - Float3(eye), up);
}

void Camera::MoveAlongView(float distance) {
  Vector3& position = world.position();
  position = Float3(position) - Float3(world.row(2)) * distance;
  UpdateView(this);
}

void Camera::SetPerspective(float field_of_view, float near, float far, float aspect) {
  this->near = near;
  this->far = far;
  this->aspect = aspect;
  SetFieldOfView(field_of_view);
}

void Camera::SetFieldOfView(float field_of_view) {
  this->field_of_view = field_of_view;
  UpdatePerspective(this);
}

void Camera::SetOrthographic(const Vector2& centre, float height, float near, float far) {
  kind = Projection::kOrthographic;
  this->centre = centre;
  this->height = height;
  this->near = near;
  this->far = far;
  const auto [x, y] = Float2(centre);
  const float half_height = 0.5f * height, half_width = 0.5f * (aspect * height);
  console::BuildOrthoOffCenterMatrix(projection.m, x - half_width, x + half_width, y - half_height,
                                     y + half_height, near, far);
}

GUEST_ALIAS(0x82200080, CameraCtor, guest::Construct<Camera>);
GUEST_ALIAS(0x821D2718, GetOrCreateServiceType6, GetOrCreateResource<Camera>);
GUEST_ALIAS(0x820F8568, FindServiceType6, FindResource<Camera>);
GUEST_ALIAS(0x82200158, CameraGetKind, GetKindOf<Camera>);
GUEST_ALIAS(0x82200160, CameraGetClassRecord, GetClassRecord<0x826A247C>);
GUEST_ALIAS(0x821FFF38, CameraSetPosition, Camera::SetPosition);
GUEST_ALIAS(0x821FFF68, CameraSetWorldMatrix, Camera::SetWorld);
GUEST_ALIAS(0x821FFFB8, CameraSetOrthographic, Camera::SetOrthographic);
GUEST_ALIAS(0x82200020, CameraSetPerspective, Camera::SetPerspective);
GUEST_ALIAS(0x82200058, CameraSetFieldOfView, Camera::SetFieldOfView);
GUEST_FUNCTION(0x82200170, CameraSetLookDirection);
GUEST_ALIAS(0x822002F8, CameraMoveAlongView, Camera::MoveAlongView);
GUEST_ALIAS(0x82200390, CameraLookAt, Camera::LookAt);
GUEST_ALIAS(0x821FFF08, CameraGetViewMatrix, GetField<&Camera::view>);
GUEST_ALIAS(0x821FFF10, CameraGetPosition, GetRow<3>);
GUEST_ALIAS(0x821FFF18, CameraGetAxisZ, GetRow<2>);
GUEST_ALIAS(0x821FFF28, CameraGetAxisY, GetRow<1>);
GUEST_ALIAS(0x821FFF20, CameraGetWorldMatrix, GetField<&Camera::world>);
GUEST_ALIAS(0x821FFF30, CameraGetProjection, GetField<&Camera::projection>);
GUEST_TABLE(Camera, 0x8202DA9C, {kGetClassRecord, Fn<GetClassRecord<0x826A247C>>},
            {kGetKind, Fn<GetKindOf<Camera>>});

}  // namespace tavrin
