#pragma once

#include <cmath>

#include "guest/scalar.h"

namespace tavrin {

// Rounds once, as the console's multiply-add does.
inline float MulAdd(float a, float b, float c) { return __builtin_fmaf(a, b, c); }

// Values to compute with. Each operation rounds to single precision.
struct Float2 {
  float x = 0, y = 0;
  bool operator==(const Float2&) const = default;
};
struct Float3 {
  float x = 0, y = 0, z = 0;
  bool operator==(const Float3&) const = default;
};
struct Float4 {
  float x = 0, y = 0, z = 0, w = 0;
  bool operator==(const Float4&) const = default;
};

constexpr Float2 operator+(Float2 a, Float2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Float2 operator-(Float2 a, Float2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Float2 operator*(Float2 a, float b) { return {a.x * b, a.y * b}; }
constexpr Float3 operator+(Float3 a, Float3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Float3 operator-(Float3 a, Float3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Float3 operator*(Float3 a, float b) { return {a.x * b, a.y * b, a.z * b}; }
constexpr Float4 operator+(Float4 a, Float4 b) {
  return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
}
constexpr Float4 operator-(Float4 a, Float4 b) {
  return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
}
constexpr Float4 operator*(Float4 a, float b) { return {a.x * b, a.y * b, a.z * b, a.w * b}; }

// Each sum starts with the middle product and rounds once for each of the others.
inline float Dot(Float3 a, Float3 b) { return MulAdd(a.z, b.z, MulAdd(a.x, b.x, a.y * b.y)); }
inline float Length(Float3 v) { return std::sqrt(Dot(v, v)); }
constexpr Float3 Cross(Float3 a, Float3 b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
// The same direction with length 1; `otherwise` if the vector is too short to have a direction.
Float3 Normalized(Float3 v, Float3 otherwise);

// The same as they lie in guest memory. They convert to the values above and back by themselves.
struct Vector2 {
  guest::Be<float> x, y;

  constexpr Vector2() = default;
  constexpr Vector2(float x, float y) : x(x), y(y) {}
  constexpr Vector2(Float2 v) : x(v.x), y(v.y) {}
  constexpr operator Float2() const { return {x, y}; }
};
struct Vector3 {
  guest::Be<float> x, y, z;

  constexpr Vector3() = default;
  constexpr Vector3(float x, float y, float z) : x(x), y(y), z(z) {}
  constexpr Vector3(Float3 v) : x(v.x), y(v.y), z(v.z) {}
  constexpr operator Float3() const { return {x, y, z}; }
};
struct Vector4 {
  guest::Be<float> x, y, z, w;

  constexpr Vector4() = default;
  constexpr Vector4(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
  constexpr Vector4(Float4 v) : x(v.x), y(v.y), z(v.z), w(v.w) {}
  constexpr operator Float4() const { return {x, y, z, w}; }
};
GUEST_SIZE(Vector2, 8);
GUEST_SIZE(Vector3, 12);
GUEST_SIZE(Vector4, 16);

// Red, green, blue and opacity from 0 to 1.
struct Colour {
  guest::Be<float> r, g, b, a;

  constexpr Colour() = default;
  constexpr Colour(float r, float g, float b, float a) : r(r), g(g), b(b), a(a) {}
  constexpr Colour(Float4 v) : r(v.x), g(v.y), b(v.z), a(v.w) {}
  constexpr operator Float4() const { return {r, g, b, a}; }
};
GUEST_SIZE(Colour, 16);
inline constexpr Colour kWhite{1, 1, 1, 1};
// From a word with a byte for each of them, red first.
Colour UnpackColour(uint32_t packed);

// The angle between two vectors, from 0 to half a turn; 0 where one is too short to have any.
float AngleBetween(Float3 a, Float3 b);

}  // namespace tavrin
