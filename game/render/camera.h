#pragma once

#include "game/core/matrix.h"
#include "game/engine/resource.h"

namespace tavrin {

// Where the viewer stands, and how the scene is projected. Found by name:
// GetOrCreateResource<Camera>(name).
struct Camera : Extends<Camera, Resource> {
  static constexpr int32_t kKind = 6;
  enum class Projection : uint32_t { kPerspective, kOrthographic };

  Camera();

  Matrix world = kIdentity;       // +88: looks along its negative z axis; y is up
  Matrix view = kIdentity;        // +152: the inverse of that
  Matrix projection = kIdentity;  // +216
  Be<Projection> kind;            // +280
  Be<float> near, far;
  Be<float> field_of_view;  // +292: from bottom to top, in radians
  Be<float> aspect;         // width by height, of both projections
  Vector2 centre;           // +300: what an orthographic view shows
  Be<float> height;

  void SetPosition(const Vector3& position);
  void SetWorld(const Matrix& world);
  // The up vector may have any length, but not the direction of the view.
  void LookAt(const Vector3& eye, const Vector3& target, const Vector3& up);
  // Forward, or back.
  void MoveAlongView(float distance);

  void SetPerspective(float field_of_view, float near, float far, float aspect);
  void SetFieldOfView(float field_of_view);
  // As wide as the camera's aspect makes it.
  void SetOrthographic(const Vector2& centre, float height, float near, float far);
};
GUEST_SIZE(Camera, 312);

}  // namespace tavrin
