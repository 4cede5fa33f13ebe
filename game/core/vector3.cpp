#include "game/core/vector3.h"

#include "game/core/title.h"
#include "guest/function.h"

namespace tavrin {
namespace {

constexpr title::Float kTinyLength{0x8201B2DC};
constexpr title::Double kSmallestLength{0x8200C010};

// The same with the title's parameters.
void Vector3Normalize(Vector3* out, const Vector3* source) { *out = Normalized(*source, *source); }
void UnpackColourBytes(uint32_t packed, Colour* colour) { *colour = UnpackColour(packed); }
float Vec3Length(const Vector3* v) { return Length(*v); }
float VectorAngle(const Vector3* a, const Vector3* b) { return AngleBetween(*a, *b); }

}  // namespace

Colour UnpackColour(uint32_t packed) {
  const auto part = [&](int shift) {
    return static_cast<float>(packed >> shift & 255) * (1.0f / 255);
  };
  return {part(24), part(16), part(8), part(0)};
}

Float3 Normalized(Float3 v, Float3 otherwise) {
  const float length = Length(v);
  return length >= kSmallestLength ? v * (1 / length) : otherwise;
}

float AngleBetween(Float3 a, Float3 b) {
  const float la = Length(a), lb = Length(b), lc = Length(a - b);
  if (!(la > kTinyLength && lb > kTinyLength && lc > kTinyLength)) return 0;
  const float cosine = (la * la + (lb * lb - lc * lc)) / (2.0f * la * lb);
  if (!(cosine < 1 && cosine > -1)) return 0;
  return static_cast<float>(std::acos(static_cast<double>(cosine)));
}

GUEST_FUNCTION(0x8212B4C8, Vector3Normalize);
GUEST_FUNCTION(0x8212AEB8, UnpackColourBytes);
GUEST_FUNCTION(0x82215D78, Vec3Length);
GUEST_FUNCTION(0x82215D98, VectorAngle);

}  // namespace tavrin
