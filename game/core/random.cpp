#include "game/core/random.h"

#include <numbers>

#include "console/random.h"
#include "game/core/title.h"
#include "guest/function.h"

namespace tavrin {
namespace {

constexpr title::Float kScale{0x820100D0};
constexpr float kDegrees = std::numbers::pi_v<float> / 180;
constexpr title::Double kSmallestLength{0x8200C010};

// From minus a half up to a half.
float RandomHalf() { return RandomFloat() - 0.5f; }

}  // namespace

float RandomFloat() { return kScale * static_cast<float>(console::Rand()); }
float RandomSigned() { return 2 * RandomHalf(); }

void RandomOffsetInDisc(float radius, guest::Be<float>* x, guest::Be<float>* y) {
  float a, b;
  do {
    a = 2 * (radius * RandomHalf());
    b = 2 * (radius * RandomHalf());
  } while (a * a + b * b > radius * radius);
  *x += a;
  *y += b;
}

void AddRandomPointInBox(const BoundingBox& box, guest::Be<float>* x, guest::Be<float>* y,
                         guest::Be<float>* z) {
  const Float3 min = box.min, size = Float3(box.max) - min;
  *x += min.x + RandomFloat() * size.x;
  *y += min.y + RandomFloat() * size.y;
  *z += min.z + RandomFloat() * size.z;
}

void AddRandomRoundOffset(const BoundingBox& box, guest::Be<float>* x, guest::Be<float>* y,
                          guest::Be<float>* z) {
  guest::Be<float> a, b;
  RandomOffsetInDisc(1, &a, &b);
  const Float3 size = Float3(box.max) - Float3(box.min);
  *x += 0.5f * (size.x * a);
  *y += 0.5f * (size.y * b);
  const float distance = std::sqrt(a * a + b * b);
  *z += 0.5f * RandomSigned() * (distance * size.z);
}

Vector3 RandomDirection(bool flat) {
  Float3 v;
  v.x = RandomHalf();
  v.y = RandomHalf();
  v.z = flat ? 0 : RandomHalf();
  // Not Length(v): here every product is rounded.
  const float length = std::sqrt(v.x * v.x + v.y * v.y + v.z * v.z);
  return length >= kSmallestLength ? v * (1 / length) : Float3{1, 0, 0};
}

Float3 RandomDirectionInCone(Float3 axis, float angle) {
  axis = Normalized(axis, {0, 0, 1});
  // The axis of the scene that is farthest from it.
  const float x = std::abs(axis.x), y = std::abs(axis.y), z = std::abs(axis.z);
  Float3 other{0, 0, 1};
  if (x <= y && x <= z) other = {1, 0, 0};
  if (y <= x && y <= z) other = {0, 1, 0};
  const Float3 side = Normalized(Cross(axis, other), {}), up = Normalized(Cross(side, axis), {});
  guest::Be<float> a, b;
  RandomOffsetInDisc(std::tan(0.5f * angle * kDegrees), &a, &b);
  return Normalized(axis + up * a + side * b, axis);
}

GUEST_FUNCTION(0x82218088, RandomFloat);
GUEST_FUNCTION(0x822180C8, RandomSigned);
GUEST_FUNCTION(0x82218120, RandomOffsetInDisc);
GUEST_FUNCTION(0x822181F8, AddRandomPointInBox);
GUEST_FUNCTION(0x82218370, AddRandomRoundOffset);
GUEST_FUNCTION(0x82218478, RandomDirection);

}  // namespace tavrin
