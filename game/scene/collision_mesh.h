#pragma once

#include "game/engine/resource_cache.h"
#include "game/scene/box_index.h"

namespace tavrin {

struct RenderObject;

// The points p with dot(normal, p) + distance = 0.
struct Plane {
  Vector3 normal{0, 0, 1};
  Be<float> distance;
};
GUEST_SIZE(Plane, 16);

struct CollisionTriangle {
  Vector3 corners[3];
  Plane plane;                   // +36
  BoundingBox box = EmptyBox();  // +52
};
GUEST_SIZE(CollisionTriangle, 76);

// Where a path met a surface.
struct CollisionHit {
  Vector3 point, normal;
};
GUEST_SIZE(CollisionHit, 24);

// The triangles of a model that particles bounce off, on both sides. Found by the name of its file:
// GetOrLoadResource<CollisionMesh>(path, load_now).
struct CollisionMesh : Extends<CollisionMesh, Resource> {
  static constexpr int32_t kKind = 10;

  Vector<CollisionTriangle> triangles;  // +88
  BoundingBox bounds = EmptyBox();      // +104
  BoxIndex index;                       // +128: of the triangles' boxes, by their numbers

  void Build(RefPtr<RenderObject> model);
  // The hit that is nearest to the start. Leaves the record as it is when there is none.
  bool FindHit(const Vector3& start, const Vector3& end, CollisionHit* hit) const;

  void Register();
};
GUEST_SIZE(CollisionMesh, 336);

// The meshes that particles meet. They aren't kept alive.
void ClearCollisionMeshRegistry();
// When several meshes are hit, the one that was registered last counts.
bool CollideWithRegisteredMeshes(const Vector3& start, const Vector3& end, CollisionHit* hit);

}  // namespace tavrin
