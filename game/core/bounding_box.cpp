#include "game/core/bounding_box.h"

#include "game/core/title.h"
#include "guest/function.h"

namespace tavrin {
namespace {

constexpr title::Float kFar{0x8200A7D0}, kFarBelow{0x82024AF0};

}  // namespace

BoundingBox EmptyBox() {
  return {Float3{kFar, kFar, kFar}, Float3{kFarBelow, kFarBelow, kFarBelow}};
}

void AabbIncludePoint(BoundingBox* box, const Vector3* point) {
  const auto include = [](guest::Be<float>& min, guest::Be<float>& max, float value) {
    if (value < min) min = value;
    if (value > max) max = value;
  };
  include(box->min.x, box->max.x, point->x);
  include(box->min.y, box->max.y, point->y);
  include(box->min.z, box->max.z, point->z);
}

float LargestBoxExtent(const BoundingBox* box) {
  const auto [x, y, z] = Float3(box->max) - Float3(box->min);
  const float larger = x > y ? x : y;
  return larger <= z ? z : larger;
}

float DepthRatio(const BoundingBox& box) {
  const float largest = LargestBoxExtent(&box), depth = box.max.z - box.min.z;
  return largest > 0 ? 1.0f / largest * depth : depth;
}

GUEST_FUNCTION(0x821BE0D8, AabbIncludePoint);
GUEST_FUNCTION(0x820E51D8, LargestBoxExtent);

}  // namespace tavrin
