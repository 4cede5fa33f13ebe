#include "game/render/camera.h"

#include "console/matrix.h"
#include "game/core/field.h"
#include "game/core/title.h"
#include "game/engine/resource_cache.h"

namespace tavrin {
namespace {

constexpr title::Float kFar{0x82017BD4}, kFieldOfView{0x82028310}, kAspect{0x8202DA90};

void UpdateView(Camera* camera) { MatrixInvert(&camera->world, &camera->view); }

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

}  // namespace

Camera::Camera() : near(1), far(+kFar), field_of_view(+kFieldOfView), aspect(+kAspect), height(1) {
  UpdatePerspective(this);
}

void CameraSetPosition(Camera* camera, const Vector3* position) {
  camera->world.position() = *position;
  UpdateView(camera);
}

void CameraSetWorldMatrix(Camera* camera, const Matrix* world) {
  camera->world = *world;
  UpdateView(camera);
}

void CameraSetLookDirection(Camera* camera, const Vector3* position, const Vector3* direction,
                            const Vector3* up) {
  const Float3 z = Normalised(*direction * -1.0f);
  const Float3 x = Normalised(Cross(*up, z));
  const Float3 y = Normalised(Cross(z, x));
  camera->world.row(0) = x;
  camera->world.row(1) = y;
  camera->world.row(2) = z;
  camera->world.position() = *position;
  UpdateView(camera);
}

void CameraLookAt(Camera* camera, const Vector3* eye, const Vector3* target, const Vector3* up) {
  const Vector3 direction = Float3(*target) - Float3(*eye);
  CameraSetLookDirection(camera, eye, &direction, up);
}

void CameraMoveAlongView(Camera* camera, float distance) {
  Vector3& position = camera->world.position();
  position = Float3(position) - Float3(camera->world.row(2)) * distance;
  UpdateView(camera);
}

void CameraSetPerspective(Camera* camera, float field_of_view, float near, float far,
                          float aspect) {
  camera->near = near;
  camera->far = far;
  camera->aspect = aspect;
  CameraSetFieldOfView(camera, field_of_view);
}

void CameraSetFieldOfView(Camera* camera, float field_of_view) {
  camera->field_of_view = field_of_view;
  UpdatePerspective(camera);
}

void CameraSetOrthographic(Camera* camera, const Vector2* centre, float height, float near,
                           float far) {
  camera->kind = Camera::Projection::kOrthographic;
  camera->centre = *centre;
  camera->height = height;
  camera->near = near;
  camera->far = far;
  const auto [x, y] = Float2(*centre);
  const float half_height = 0.5f * height, half_width = 0.5f * (camera->aspect * height);
  console::BuildOrthoOffCenterMatrix(camera->projection.m, x - half_width, x + half_width,
                                     y - half_height, y + half_height, near, far);
}

GUEST_ALIAS(0x82200080, CameraCtor, guest::Construct<Camera>);
GUEST_ALIAS(0x821D2718, GetOrCreateServiceType6, GetOrCreateResource<Camera>);
GUEST_ALIAS(0x820F8568, FindServiceType6, FindResource<Camera>);
GUEST_ALIAS(0x82200158, CameraGetKind, GetKindOf<Camera>);
GUEST_ALIAS(0x82200160, CameraGetClassRecord, GetClassRecord<0x826A247C>);
GUEST_FUNCTION(0x821FFF38, CameraSetPosition);
GUEST_FUNCTION(0x821FFF68, CameraSetWorldMatrix);
GUEST_FUNCTION(0x821FFFB8, CameraSetOrthographic);
GUEST_FUNCTION(0x82200020, CameraSetPerspective);
GUEST_FUNCTION(0x82200058, CameraSetFieldOfView);
GUEST_FUNCTION(0x82200170, CameraSetLookDirection);
GUEST_FUNCTION(0x822002F8, CameraMoveAlongView);
GUEST_FUNCTION(0x82200390, CameraLookAt);
GUEST_ALIAS(0x821FFF08, CameraGetViewMatrix, GetField<&Camera::view>);
GUEST_ALIAS(0x821FFF10, CameraGetPosition, GetRow<3>);
GUEST_ALIAS(0x821FFF18, CameraGetAxisZ, GetRow<2>);
GUEST_ALIAS(0x821FFF28, CameraGetAxisY, GetRow<1>);
GUEST_ALIAS(0x821FFF20, CameraGetWorldMatrix, GetField<&Camera::world>);
GUEST_ALIAS(0x821FFF30, CameraGetProjection, GetField<&Camera::projection>);
GUEST_TABLE(Camera, 0x8202DA9C, {kGetClassRecord, Fn<GetClassRecord<0x826A247C>>},
            {kGetKind, Fn<GetKindOf<Camera>>});

}  // namespace tavrin
