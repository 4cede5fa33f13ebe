#pragma once

#include "game/core/vector3.h"

namespace tavrin {

// An upright box by its lowest and highest corner.
struct BoundingBox {
  Vector3 min, max;

  // Makes it just large enough to hold the point as well.
  void Include(const Vector3& point);
};
GUEST_SIZE(BoundingBox, 24);

// The first point that is included replaces both corners.
BoundingBox EmptyBox();

// The longest of its three edges.
float LargestBoxExtent(const BoundingBox& box);
// How deep it is once it has been scaled so that the longest edge is 1. A box without extent isn't
// scaled.
float DepthRatio(const BoundingBox& box);

}  // namespace tavrin
