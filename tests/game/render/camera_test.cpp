#include "game/render/camera.h"

#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"

namespace tavrin {
namespace {

// Where a point lies in the picture: -1 to 1, with the depth.
Float3 Project(const Camera& camera, Float3 point) {
  const Matrix both = camera.view * camera.projection;
  float out[4];
  for (int i = 0; i < 4; ++i)
    out[i] =
        both.m[0][i] * point.x + both.m[1][i] * point.y + both.m[2][i] * point.z + both.m[3][i];
  return {out[0] / out[3], out[1] / out[3], out[2] / out[3]};
}
void ExpectNear(Float3 a, Float3 b) {
  EXPECT_LT(Length(a - b), 1e-5f) << a.x << ' ' << a.y << ' ' << a.z;
}

TEST(Camera, SeesWhatItLooksAt) {
  const RefPtr<Camera> camera = GetOrCreateResource<Camera>("Scene");
  const Vector3 eye(5, 2, 1), target(1, 2, 1), up(0, 0, 7);
  camera->LookAt(eye, target, up);
  EXPECT_EQ(Float3(camera->world.row(2)), (Float3{1, 0, 0}));
  ExpectNear(Project(*camera, {5 - camera->near, 2, 1}), {0, 0, 0});
  ExpectNear(Project(*camera, {5 - camera->far, 2, 1}), {0, 0, 1});
  EXPECT_GT(Project(*camera, {1, 2, 2}).y, 0);
  EXPECT_GT(Project(*camera, {1, 3, 1}).x, 0);

  camera->MoveAlongView(2);
  EXPECT_EQ(Float3(camera->world.position()), (Float3{3, 2, 1}));
  ExpectNear(Project(*camera, {3 - camera->near, 2, 1}), {0, 0, 0});
}

TEST(Camera, ShowsAFlatPictureAsWideAsItsAspect) {
  const RefPtr<Camera> camera = new Camera;
  camera->SetPerspective(1, 0.5f, 20, 2);
  const Vector2 centre(100, 50);
  camera->SetOrthographic(centre, 100, -10, 10);
  ExpectNear(Project(*camera, {0, 0, 0}), {-1, -1, 0.5f});
  ExpectNear(Project(*camera, {200, 100, 10}), {1, 1, 0});

  camera->SetFieldOfView(1.5707964f);
  EXPECT_EQ(camera->kind, Camera::Projection::kPerspective);
  ExpectNear(Project(*camera, {0, 10, -10}), {0, 1, 1});  // at the far end
  ExpectNear(Project(*camera, {20, 0, -10}), {1, 0, 1});
}

TEST(Camera, IsFoundByName) {
  EXPECT_FALSE(FindResource<Camera>("ui/Flat"));
  EXPECT_FALSE(GetOrCreateResource<Camera>(""));
  EXPECT_FALSE(GetOrCreateResource<Camera>(nullptr));
  const RefPtr<Camera> camera = GetOrCreateResource<Camera>("ui/Flat");
  EXPECT_EQ(GetOrCreateResource<Camera>("UI\\\\flat"), camera);
  EXPECT_EQ(FindResource<Camera>("ui\\flat"), camera);
}

}  // namespace
}  // namespace tavrin
