#pragma once

#include "game/core/matrix.h"
#include "game/core/tracked_memory.h"

namespace tavrin {

// The place of a game object and how it moves.
struct Transform : TrackedObject {
  Transform();  // far away, until somebody places it

  Matrix matrix = kIdentity;
  Vector3 velocity;      // +64: a second
  Vector3 acceleration;  // +76
  Vector3 unused_88;

  Vector3& position() { return matrix.position(); }
  const Vector3& position() const { return matrix.position(); }

  bool IsMoving() const;
  // Moves the object for this many seconds.
  void Integrate(float seconds);
  // Only right for an object that isn't rotated. Keeps its place.
  void SetScale(const Vector3& scale);
};
GUEST_SIZE(Transform, 100);

}  // namespace tavrin
