#include "game/core/cubic_path.h"

#include <gtest/gtest.h>

#include "game/core/cubic_curve.h"

namespace tavrin {
namespace {

TEST(CubicPath, PassesItsKeysAndStopsAtTheEnds) {
  CubicPath path;
  const Vector3 tangent{1, 0, 0};
  const struct {
    Vector3 point;
    float key;
  } keys[] = {{{0, 0, 0}, 0}, {{10, 5, 0}, 10}, {{20, 0, 0}, 20}};
  for (const auto& key : keys) path.AddKey(key.point, tangent, key.key);

  EXPECT_EQ(path.Eval(5), Float3{}) << "no segments yet";
  for (int i = 0; i < 2; ++i) path.BuildSegments();  // the second time from the start
  ASSERT_EQ(path.segments.size(), 2u);

  const struct {
    float key;
    Float3 point;
  } expected[] = {{-3, {0, 0, 0}},     {0, {0, 0, 0}},   {5, {5, 2.5f, 0}}, {10, {10, 5, 0}},
                  {15, {15, 2.5f, 0}}, {20, {20, 0, 0}}, {99, {20, 0, 0}}};
  for (const auto& [key, point] : expected) EXPECT_LT(Length(path.Eval(key) - point), 1e-5f) << key;
}

TEST(CubicPath, KeysAlwaysRise) {
  CubicPath path;
  const Vector3 zero;
  for (float key : {0.0f, 0.0f, -5.0f, 2.5f, NAN}) path.AddKey(zero, zero, key);
  EXPECT_EQ(std::vector<float>(path.keys.begin(), path.keys.end()),
            (std::vector<float>{0, 1, 2, 2.5f, 3.5f}));
  EXPECT_EQ(path.last_key, 3.5f);
}

TEST(CubicCurve, MeetsItsEndsAndSlopes) {
  const guest::Be<float> start = 2, start_slope = -1, end = 5, end_slope = 4;
  CubicCurve curve;
  BuildScalarHermiteCurve(&curve, &start, &start_slope, &end, &end_slope);
  EXPECT_FLOAT_EQ(EvalCubic(curve, 0), 2);
  EXPECT_FLOAT_EQ(EvalCubic(curve, 1), 5);
  EXPECT_FLOAT_EQ(3 * curve.a + 2 * curve.b + curve.c, 4);
  EXPECT_GT(curve.deviation, 0);
}

TEST(CubicCurve, EasesThereAndBack) {
  const struct {
    float t, up, there_and_back;
  } expected[] = {{0, 0, 0},       {0.25f, 0.15625f, 0.5f},
                  {0.5f, 0.5f, 1}, {0.75f, 0.84375f, 0.5f},
                  {1, 1, 0},       {2, -4, 28}};
  for (const auto& [t, up, there_and_back] : expected) {
    EXPECT_FLOAT_EQ(EvalSmoothCurve(t), up) << t;
    EXPECT_FLOAT_EQ(EvalSmoothCurveMirrored(t), there_and_back) << t;
  }
}

}  // namespace
}  // namespace tavrin
