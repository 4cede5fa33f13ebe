#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"
#include "game/render/camera.h"
#include "game/scene/camera_follow.h"
#include "game/scene/camera_move.h"
#include "game/scene/camera_shake.h"
#include "tests/game/scene/world.h"

namespace tavrin {
namespace {

struct CameraEffects : testing::Test, World {
  CameraEffects() { camera->SetPosition(kHome); }

  Float3 Place() const { return camera->world.position(); }
  void ExpectHome() {
    EXPECT_NEAR(Length(Place() - Float3(kHome)), 0, 1e-5f);
    EXPECT_EQ(camera->field_of_view, view);
  }

  static constexpr Vector3 kHome{1, 2, 10};
  const RefPtr<Camera> camera = GetOrCreateResource<Camera>("Scene");
  const float view = camera->field_of_view;
};

TEST_F(CameraEffects, LeaveTheCameraWhereItWas) {
  const auto move = Load("cameramove/move", "lifetime = 2 duration = 0.5 use_zoom = 1");
  const auto shake = Load("shake/shake", "lifetime = 1");
  const auto later = Load("shake/later", "lifetime = 4 x_amplitudes = (1 0 0 0)");
  shake->Spawn({});
  Frame(0.03);
  EXPECT_GT(Length(Place() - Float3(kHome)), 0.001f);
  move->Spawn({5, 5, 0});  // while it shakes
  Frame(0.4);
  later->Spawn({});
  Frame(0.3);
  const Float3 there = Place() - GetCameraShake();
  EXPECT_NEAR(there.x, 5, 1e-4f);
  EXPECT_NEAR(there.y, 5, 1e-4f);
  const float near = camera->field_of_view;
  EXPECT_LT(near, view);
  move->Spawn({-5, 5, 0});  // takes over
  Frame(0);
  EXPECT_FLOAT_EQ(camera->field_of_view, near);
  Frame(0.6);
  EXPECT_NEAR(Length(Place() - GetCameraShake() - Float3{-5, 5, there.z}), 0, 1e-4f);
  for (int i = 0; i < 50; ++i) Frame(0.1);
  EXPECT_TRUE(context->objects.empty());
  ExpectHome();
}

TEST_F(CameraEffects, EndWithTheirObject) {
  const auto move =
      Load("cameramove/move", "lifetime = 9 duration = 0.1 use_zoom = 1")->Spawn({5, 5, 0});
  const auto shake = Load("shake/shake", "lifetime = 9")->Spawn({});
  Frame(0.5);
  EXPECT_GT(Length(Place() - Float3(kHome)), 1);
  shake->Deactivate();
  shake->Deactivate();
  move->Deactivate();
  ExpectHome();
}

TEST_F(CameraEffects, MayBeOff) {
  CameraMoveSetEnabled(false);
  const auto move = Load("cameramove/move", "lifetime = 9 duration = 0.1")->Spawn({5, 5, 0});
  Frame(0.5);
  EXPECT_FALSE(move->active);
  ExpectHome();
}

TEST_F(CameraEffects, FollowWithinTheirDistance) {
  CameraFollow follow;
  follow.SetTarget({3, 4, 0});
  follow.Update();
  follow.SetCamera("Scene");
  follow.nearest = 2;
  follow.farthest = 5;
  constexpr struct {
    Float3 target, place;
  } kCases[] = {{{1, 2, 0}, {3, 2, 10}}, {{3, 6, 0}, {3, 2, 10}}, {{3, 12, 5}, {3, 7, 10}}};
  for (const auto& [target, place] : kCases) {
    follow.SetTarget(target);
    follow.Update();
    EXPECT_NEAR(Length(Place() - place), 0, 1e-5f);
    const Float3 back = camera->world.row(2);
    EXPECT_NEAR(Dot(back, Normalized(Place() - target, {})), 1, 1e-5f) << "looks at it";
  }
}

}  // namespace
}  // namespace tavrin
