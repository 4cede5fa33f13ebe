#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_base.h"
#include "game/input/pad_state.h"
#include "game/render/camera.h"
#include "game/scene/resource_node.h"

namespace tavrin {
namespace {

TEST(StickCamera, LeadsItsFocusOnALeash) {
  InitTimers();
  const auto camera = GetOrCreateResource<Camera>("Scene");
  const Vector3 eye{0, -6, 2}, target, up{0, 0, 1};
  camera->LookAt(eye, target, up);
  const RefPtr<ScreenBase> screen = new ScreenBase;
  SetUpScreenCamera(screen.get());
  const auto hold = [&](float x, float y, int frames) {
    const auto axis = [](float value) { return static_cast<int16_t>(value * 32767); };
    const GamepadRecord gamepad{0, 0, 0, axis(x), axis(y), 0, 0};
    UpdatePadState(0, &gamepad);
    while (frames--) screen->UpdateStickCamera();
  };
  const auto distance = [&] { return Length(Float3(screen->lead) - screen->focus); };

  hold(0, 0, 3);
  EXPECT_FALSE(screen->focus_marker->visible);
  hold(0, 1, 40);
  EXPECT_TRUE(screen->focus_marker->visible);
  EXPECT_GT(screen->focus.y, 0.5f) << "away from the viewer";
  EXPECT_NEAR(distance(), screen->leash_length, 0.01f);
  hold(1, 0, 40);
  EXPECT_GT(screen->focus.x, 0.5f);
  EXPECT_NEAR(distance(), screen->leash_length, 0.01f);
  const Float3 to_focus = Float3(screen->focus) - camera->world.position();
  EXPECT_GT(Dot(to_focus, Float3(camera->world.row(2)) * -1.0f), 0.99f * Length(to_focus))
      << "it is what the camera looks at";
}

}  // namespace
}  // namespace tavrin
