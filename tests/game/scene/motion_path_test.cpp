#include "game/scene/motion_path.h"

#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

struct Paths : testing::Test {
  RefPtr<MotionPath> Load(const std::string& text) {
    const std::string name = "data/" + std::to_string(++files) + ".path";
    folder.Write(name.c_str(), text);
    return GetOrLoadResource<MotionPath>(name.c_str(), true);
  }
  static PathKey At(const RefPtr<MotionPath>& path, float time) {
    PathKey key;
    path->Eval(&key, time);
    return key;
  }

  tests::GameFolder folder;
  int files = 0;
};

TEST_F(Paths, MoveAndRepeat) {
  const std::string keys = R"( keys = {
    0 = { time = 0 position = (0 0 0) scale = (1 1 1) }
    1 = { position = (4 0 0) time = 2 scale = (3 3 3) } })";
  const struct {
    const char* mode;
    float places[4];  // after 1, 2, 3 and 3.5 seconds
  } kCases[] = {
      {"0", {2, 4, 4, 4}}, {"1", {2, 0, 2, 3.375f}}, {"2", {2, 4, 2, 0.625f}}, {"3", {2, 4, 4, 4}}};
  for (const auto& expected : kCases) {
    const auto path = Load("play_mode = " + std::string(expected.mode) + keys);
    int i = 0;
    for (const float time : {1.0f, 2.0f, 3.0f, 3.5f})
      EXPECT_FLOAT_EQ(At(path, time).position.x, expected.places[i++])
          << "mode " << expected.mode << " after " << time;
  }
  EXPECT_FLOAT_EQ(At(Load(keys), 1).scale.y, 2);
}

TEST_F(Paths, TurnInDegreesAboutAPoint) {
  const auto path = Load(R"(keys = {
    0 = { time = 0 turn_axis = (0 0 5) turn_angle = 0 pivot = (2 0 0) }
    1 = { time = 1 turn_axis = (0 0 5) turn_angle = 90 pivot = (4 0 0) } })");
  const PathKey key = At(path, 0.5f);
  EXPECT_NEAR(key.rotation.row(0).x, std::sqrt(0.5f), 1e-6f);
  EXPECT_NEAR(key.rotation.row(0).y, std::sqrt(0.5f), 1e-6f);
  EXPECT_FLOAT_EQ(key.pivot.x, 3);
}

TEST_F(Paths, TakePixels) {
  const auto path = Load(R"(scale_units = yes keys = {
    0 = { time = 0 position = (720 0 0) scale = (360 72 0) }
    1 = { time = 1 position = (720 0 0) scale = (360 72 0) } })");
  const PathKey key = At(path, 0);
  EXPECT_FLOAT_EQ(key.scale.x, 0.5f);
  EXPECT_FLOAT_EQ(key.position.x, 1.25f) << "the middle";
  EXPECT_FLOAT_EQ(key.position.y, 0.05f);
}

TEST_F(Paths, WithoutKeysLeadNowhere) {
  const PathKey key = At(Load(""), 1);
  EXPECT_EQ(key.position.x, 0);
  EXPECT_EQ(key.scale.x, 1);
  EXPECT_FALSE(GetOrLoadResource<MotionPath>("data/none.path", true));
}

}  // namespace
}  // namespace tavrin
