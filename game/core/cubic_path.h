#pragma once

#include "game/core/vector.h"
#include "game/core/vector3.h"

namespace tavrin {

// One piece of a path: ((a u + b) u + c) u + d, for u from 0 to 1.
struct PathSegment {
  Vector3 a, b, c, d;
  guest::Be<float> measure;  // +48: sum of the distances of its samples from the start

  void Build(const Vector3& start, const Vector3& start_tangent, const Vector3& end,
             const Vector3& end_tangent);
  Float3 Eval(float u) const;
};
GUEST_SIZE(PathSegment, 52);

// A smooth way through points in space. Each is passed at its key with its tangent. Add all keys
// first, then build the segments, then ask for points.
struct CubicPath {
  Vector<Vector3> points, tangents;  // +0
  Vector<guest::Be<float>> keys;     // +32: each larger than the one before
  Vector<PathSegment> segments;      // +48: one fewer than keys
  guest::Be<float> last_key;

  // A key that isn't larger than the last one is set to the last one plus 1.
  void AddKey(const Vector3& point, const Vector3& tangent, float key);
  void BuildSegments();
  // Forgets the keys, but not the segments.
  void Clear();
  // Lets the path run through each inner point in parallel to the line between its neighbours, and
  // builds the segments.
  void ComputeTangents();
  // 0 without keys.
  float LastKey() const;
  // The segment that a key lies in, and how far in it, from 0 to 1.
  uint32_t FindSegment(float key, guest::Be<float>* place) const;
  // The origin when the path has no segments. Before 0 and after the last key it stands still.
  Float3 Eval(float key) const;
};
GUEST_SIZE(CubicPath, 68);

}  // namespace tavrin
