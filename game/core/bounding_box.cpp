#include "game/core/bounding_box.h"

#include "guest/function.h"

namespace tavrin {

float LargestBoxExtent(const BoundingBox* box) {
  const auto [x, y, z] = Float3(box->max) - Float3(box->min);
  const float larger = x > y ? x : y;
  return larger <= z ? z : larger;
}

float DepthRatio(const BoundingBox& box) {
  const float largest = LargestBoxExtent(&box), depth = box.max.z - box.min.z;
  return largest > 0 ? 1.0f / largest * depth : depth;
}

GUEST_FUNCTION(0x820E51D8, LargestBoxExtent);

}  // namespace tavrin
