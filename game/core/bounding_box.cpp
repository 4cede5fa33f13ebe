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

void BoundingBox::Include(const Vector3& point) {
  const auto include = [](guest::Be<float>& low, guest::Be<float>& high, float value) {
    if (value < low) low = value;
    if (value > high) high = value;
  };
  include(min.x, max.x, point.x);
  include(min.y, max.y, point.y);
  include(min.z, max.z, point.z);
}

float LargestBoxExtent(const BoundingBox& box) {
  const auto [x, y, z] = Float3(box.max) - Float3(box.min);
  const float larger = x > y ? x : y;
  return larger <= z ? z : larger;
}

float DepthRatio(const BoundingBox& box) {
  const float largest = LargestBoxExtent(box), depth = box.max.z - box.min.z;
  return largest > 0 ? 1.0f / largest * depth : depth;
}

GUEST_ALIAS(0x821BE0D8, AabbIncludePoint, BoundingBox::Include);
GUEST_FUNCTION(0x820E51D8, LargestBoxExtent);

}  // namespace tavrin
