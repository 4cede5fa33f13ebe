#include "game/display/frame_presenter.h"

#include <gtest/gtest.h>

#include "game/core/globals.h"
#include "game/display/screen_effects.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/display_settings.h"
#include "game/render/frame.h"
#include "game/render/material.h"
#include "game/render/render_context.h"
#include "game/render/render_resource.h"
#include "game/scene/visual_b.h"
#include "runtime/file_system.h"
#include "tests/gpu/offscreen.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

struct Presenter : testing::Test {
  Presenter() {
    kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
    InitTimers();
    LoadDisplaySettingsFile("none");
    DisplaySettings& display = *GetDisplaySettings();
    display.width = 320u;
    display.height = 180u;
    display.tiling.tiles.clear();
    display.tiling.tiles.push_back({{0, 0, 320, 180}});
    presenter->Start();
  }
  ~Presenter() override {
    presenter.Reset();
    DestroyPendingObjects();
    ReleaseGlobals();
    kiv::filesystem::GetFileSystem().Unregister("game:");
  }

  tests::Picture Draw() {
    for (int i = 0; i < 3; ++i) {
      UpdateTimers();
      GfxBeginFrame();
      presenter->Update(0);
    }
    return offscreen.Capture();
  }

  const tests::Offscreen offscreen;
  RefPtr<FramePresenter> presenter = new FramePresenter;
};

int Light(const tests::Picture& picture, int x, int y) {
  const uint32_t colour = picture.At(x, y);
  return static_cast<int>((colour >> 16 & 255) + (colour >> 8 & 255) + (colour & 255));
}

TEST_F(Presenter, ShowsTheSplashAndThenTheScene) {
  EXPECT_GT(Light(Draw(), 160, 30), 600) << "the moon";
  HideSplash(presenter.get());
  EXPECT_EQ(Light(Draw(), 160, 30), 0);
}

}  // namespace
}  // namespace tavrin
