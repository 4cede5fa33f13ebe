#include "game/core/cubic_path.h"

#include <algorithm>

#include "guest/table.h"

namespace tavrin {
namespace {

Float3 MulAdd(Float3 a, float b, Float3 c) {
  return {tavrin::MulAdd(a.x, b, c.x), tavrin::MulAdd(a.y, b, c.y), tavrin::MulAdd(a.z, b, c.z)};
}

Float3 PointAt(const PathSegment& segment, float u) {
  return MulAdd(MulAdd(MulAdd(segment.a, u, segment.b), u, segment.c), u, segment.d);
}

}  // namespace

void EvalSegmentPoint(const PathSegment* segment, float u, Vector3* out) {
  *out = PointAt(*segment, u);
}

void BuildHermiteSegment(PathSegment* segment, const Vector3* start, const Vector3* start_tangent,
                         const Vector3* end, const Vector3* end_tangent) {
  const Float3 p0 = *start, t0 = *start_tangent, p1 = *end, t1 = *end_tangent;
  const Float3 b = p1 * 3 - p0 * 3 - t0 * 2 - t1;
  *segment = {p1 - b - t0 - p0, b, t0, p0, 0};
  MeasureSegmentLength(segment, 100);
}

void MeasureSegmentLength(PathSegment* segment, int32_t samples) {
  const Float3 start = PointAt(*segment, 0);
  float sum = 0;
  for (int32_t i = 1; i < samples; ++i) {
    const float u = static_cast<float>(i) / static_cast<float>(samples - 1);
    sum += Length(PointAt(*segment, u) - start);
  }
  segment->measure = sum;
}

void CubicPathAddKey(CubicPath* path, const Vector3* point, const Vector3* tangent, float key) {
  path->points.push_back(*point);
  path->tangents.push_back(*tangent);
  if (!path->keys.empty() && !(key > path->keys.back())) key = path->keys.back() + 1;
  path->keys.push_back(key);
  path->last_key = key;
}

void CubicPathBuildSegments(CubicPath* path) {
  path->segments.clear();
  for (uint32_t i = 0; i + 1 < path->points.size(); ++i) {
    const float span = path->keys[i + 1] - path->keys[i];
    const Vector3 start_tangent = Float3(path->tangents[i]) * span;
    const Vector3 end_tangent = Float3(path->tangents[i + 1]) * span;
    PathSegment segment;
    BuildHermiteSegment(&segment, &path->points[i], &start_tangent, &path->points[i + 1],
                        &end_tangent);
    path->segments.push_back(segment);
  }
}

void CubicPathClear(CubicPath* path) {
  path->points.clear();
  path->tangents.clear();
  path->keys.clear();
}

void CurvePathComputeTangents(CubicPath* path) {
  for (uint32_t i = 1; i + 1 < path->points.size(); ++i)
    path->tangents[i] = (Float3(path->points[i + 1]) - Float3(path->points[i - 1])) * 0.5f;
  CubicPathBuildSegments(path);
}

float CubicPathLastKey(const CubicPath* path) {
  return path->keys.empty() ? 0 : +path->keys.back();
}

uint32_t FindPathSegment(const CubicPath* path, float key, guest::Be<float>* place) {
  *place = 0;
  if (path->segments.empty()) return 0;
  const auto& keys = path->keys;
  key = std::min<float>(key, path->last_key);
  if (!(key > 0)) key = 0;
  const auto found = static_cast<uint32_t>(
      std::lower_bound(keys.begin(), keys.end(), key, [](float a, float b) { return a < b; }) -
      keys.begin());
  const uint32_t segment = std::min(found ? found - 1 : 0, path->segments.size() - 1);
  const float start = keys[segment], end = keys[segment + 1];
  *place = (key - start) / (end - start);
  return segment;
}

void EvalPathPoint(const CubicPath* path, float key, Vector3* out) {
  if (path->segments.empty()) return;
  guest::Be<float> place;
  const uint32_t segment = FindPathSegment(path, key, &place);
  *out = PointAt(path->segments[segment], place);
}

GUEST_FUNCTION(0x820E59B8, BuildHermiteSegment);
GUEST_FUNCTION(0x820E5748, MeasureSegmentLength);
GUEST_FUNCTION(0x820E55B8, EvalSegmentPoint);
GUEST_FUNCTION(0x820E5D38, EvalPathPoint);
GUEST_ALIAS(0x821EC360, FindSplineSegment, FindPathSegment);
GUEST_FUNCTION(0x820E7408, CubicPathAddKey);
GUEST_FUNCTION(0x820E74C0, CubicPathBuildSegments);
GUEST_ALIAS(0x82102A88, ClearThreeVectors, CubicPathClear);
GUEST_FUNCTION(0x82102DC8, CurvePathComputeTangents);
GUEST_ALIAS(0x821029D8, LastFloatOrDefault, CubicPathLastKey);
GUEST_ALIAS(0x820E6958, CubicPathDestruct, guest::Destruct<CubicPath>);

}  // namespace tavrin
