#include "game/core/cubic_path.h"

#include <algorithm>

#include "guest/table.h"

namespace tavrin {
namespace {

Float3 MulAdd(Float3 a, float b, Float3 c) {
  return {tavrin::MulAdd(a.x, b, c.x), tavrin::MulAdd(a.y, b, c.y), tavrin::MulAdd(a.z, b, c.z)};
}

void MeasureSegmentLength(PathSegment* segment, int32_t samples) {
  const Float3 start = segment->Eval(0);
  float sum = 0;
  for (int32_t i = 1; i < samples; ++i) {
    const float u = static_cast<float>(i) / static_cast<float>(samples - 1);
    sum += Length(segment->Eval(u) - start);
  }
  segment->measure = sum;
}

// The same with the title's parameters.
void EvalSegmentPoint(const PathSegment* segment, float u, Vector3* out) {
  *out = segment->Eval(u);
}
void EvalPathPoint(const CubicPath* path, float key, Vector3* out) {
  if (!path->segments.empty()) *out = path->Eval(key);
}

}  // namespace

Float3 PathSegment::Eval(float u) const { return MulAdd(MulAdd(MulAdd(a, u, b), u, c), u, d); }

void PathSegment::Build(const Vector3& start, const Vector3& start_tangent, const Vector3& end,
                        const Vector3& end_tangent) {
  const Float3 p0 = start, t0 = start_tangent, p1 = end, t1 = end_tangent;
  const Float3 b = p1 * 3 - p0 * 3 - t0 * 2 - t1;
  *this = {p1 - b - t0 - p0, b, t0, p0, 0};
  MeasureSegmentLength(this, 100);
}

void CubicPath::AddKey(const Vector3& point, const Vector3& tangent, float key) {
  points.push_back(point);
  tangents.push_back(tangent);
  if (!keys.empty() && !(key > keys.back())) key = keys.back() + 1;
  keys.push_back(key);
  last_key = key;
}

void CubicPath::BuildSegments() {
  segments.clear();
  for (uint32_t i = 0; i + 1 < points.size(); ++i) {
    const float span = keys[i + 1] - keys[i];
    PathSegment segment;
    segment.Build(points[i], Float3(tangents[i]) * span, points[i + 1],
                  Float3(tangents[i + 1]) * span);
    segments.push_back(segment);
  }
}

void CubicPath::Clear() {
  points.clear();
  tangents.clear();
  keys.clear();
}

void CubicPath::ComputeTangents() {
  for (uint32_t i = 1; i + 1 < points.size(); ++i)
    tangents[i] = (Float3(points[i + 1]) - Float3(points[i - 1])) * 0.5f;
  BuildSegments();
}

float CubicPath::LastKey() const { return keys.empty() ? 0 : +keys.back(); }

uint32_t CubicPath::FindSegment(float key, guest::Be<float>* place) const {
  *place = 0;
  if (segments.empty()) return 0;
  key = std::min<float>(key, last_key);
  if (!(key > 0)) key = 0;
  const auto found = static_cast<uint32_t>(
      std::lower_bound(keys.begin(), keys.end(), key, [](float a, float b) { return a < b; }) -
      keys.begin());
  const uint32_t segment = std::min(found ? found - 1 : 0, segments.size() - 1);
  const float start = keys[segment], end = keys[segment + 1];
  *place = (key - start) / (end - start);
  return segment;
}

Float3 CubicPath::Eval(float key) const {
  if (segments.empty()) return {};
  guest::Be<float> place;
  const uint32_t segment = FindSegment(key, &place);
  return segments[segment].Eval(place);
}

GUEST_ALIAS(0x820E59B8, BuildHermiteSegment, PathSegment::Build);
GUEST_FUNCTION(0x820E5748, MeasureSegmentLength);
GUEST_FUNCTION(0x820E55B8, EvalSegmentPoint);
GUEST_FUNCTION(0x820E5D38, EvalPathPoint);
GUEST_ALIAS(0x821EC360, FindSplineSegment, CubicPath::FindSegment);
GUEST_ALIAS(0x820E7408, CubicPathAddKey, CubicPath::AddKey);
GUEST_ALIAS(0x820E74C0, CubicPathBuildSegments, CubicPath::BuildSegments);
GUEST_ALIAS(0x82102A88, ClearThreeVectors, CubicPath::Clear);
GUEST_ALIAS(0x82102DC8, CurvePathComputeTangents, CubicPath::ComputeTangents);
GUEST_ALIAS(0x821029D8, LastFloatOrDefault, CubicPath::LastKey);
GUEST_ALIAS(0x820E6958, CubicPathDestruct, guest::Destruct<CubicPath>);

}  // namespace tavrin
