#include "game/display/frame_presenter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <string>

#include "game/core/globals.h"
#include "game/display/screen_effects.h"
#include "game/engine/frame_worker.h"
#include "game/engine/name_registry.h"
#include "game/engine/preload.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/render/display_settings.h"
#include "game/render/frame.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_context.h"
#include "game/render/render_resource.h"
#include "game/scene/screen_picture.h"
#include "game/scene/visual.h"
#include "game/ui/display_panel.h"
#include "game/ui/hint_element.h"
#include "runtime/file_system.h"
#include "tests/gpu/offscreen.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

// The display's scene in a small window. What effects need is loaded at once.
struct Presenter : testing::Test {
  Presenter() {
    kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
    kiv::filesystem::GetFileSystem().RegisterDevice("data", tests::TitleFolder() + "/data");
    InitTimers();
    DisplaySettings& display = *GetDisplaySettings();
    display.width = 320u;
    display.height = 180u;
    display.tiling.tiles.clear();
    display.tiling.tiles.push_back({{0, 0, 320, 180}});
    display.tiling.tile_count = 1u;
    presenter->SetName(title::Text{0x82007EA0});  // by which others find it
    RegisterAndAttachObject(presenter, 0);
    presenter->Start();
    for (const PathBuffer& path : FindFilesToPreload("data\\effects\\", nullptr))
      (GetOrLoadResource<RenderResource>(path.c_str(), true).get())->Load(true);
  }
  ~Presenter() override {
    StopFrameWorkers();
    presenter.Reset();
    DestroyPendingObjects();
    ReleaseGlobals();
    kiv::filesystem::GetFileSystem().Unregister("game:");
    kiv::filesystem::GetFileSystem().Unregister("data");
  }

  tests::Picture Draw() {
    for (int i = 0; i < 3; ++i) {
      UpdateTimers();
      GfxBeginFrame();
      presenter->Update(0);
    }
    return offscreen->Capture();
  }
  // How light a pixel is, from 0 to 765.
  int LightAt(int x, int y) {
    const uint32_t colour = Draw().At(x, y);
    return static_cast<int>((colour >> 16 & 255) + (colour >> 8 & 255) + (colour & 255));
  }

  std::optional<tests::Offscreen> offscreen{std::in_place};
  RefPtr<FramePresenter> presenter = new FramePresenter;
};

TEST_F(Presenter, ShowsTheSplashUntilItIsHidden) {
  constexpr int kNameX = 98, kNameY = 90;  // the stem of its P
  EXPECT_GT(LightAt(kNameX, kNameY), 600);
  offscreen.reset();  // the window is closed and opened again
  offscreen.emplace();
  EXPECT_GT(LightAt(kNameX, kNameY), 600);

  presenter->FadeInSplashImage(GetOrLoadResource<GpuSurface>("data\\gfx\\white.dds", true));
  EXPECT_GT(LightAt(kNameX, 170), 700);
  presenter->HideSplash();
  EXPECT_EQ(LightAt(kNameX, kNameY), 0);
}

TEST_F(Presenter, HasOnePictureWithHints) {
  presenter->CreateOverlay();  // for a first screen that plays
  const RefPtr<HintElement> overlay = presenter->overlay;
  presenter->CreateOverlay();
  EXPECT_EQ(presenter->overlay, overlay);

  presenter->splash_context->enabled = false;
  std::vector<RefPtr<TuningValue>> hints;
  for (const PathBuffer& hint : GetHintTable()->hints)
    hints.push_back(GetOrCreateTuningValue(hint.c_str()));
  ShowPresenterOverlay();
  EXPECT_GT(overlay->next_time, TimerNowSeconds()) << "nobody could read it before most games";
  EXPECT_GT(LightAt(160, 90), 0);
  overlay->next_time = 0;
  Draw();
  EXPECT_EQ(std::ranges::count_if(hints, [](const auto& hint) { return hint->value == 1; }), 1)
      << "they take turns";
  const std::string hint = GetHintTable()->hints[static_cast<uint32_t>(+overlay->hint)].c_str();
  const auto text =
      GetOrLoadResource<DisplayPanel>(("data\\panels\\" + hint + ".pnl").c_str(), true);
  EXPECT_TRUE(text->root->visible);
  HidePresenterOverlay();
  EXPECT_FALSE(text->root->visible);
  EXPECT_EQ(LightAt(160, 90), 0) << "the game lies behind it";
}

// A white square in the middle of the scene, 42 pixels wide.
struct Scene : Presenter {
  Scene() {
    presenter->splash_context->enabled = false;
    square->SetTextureByName("data\\gfx\\white.dds");
    square->size = {4, 4};
    (FindResource<RenderContext>("World").get())->AddDrawable(square.get());
  }
  const RefPtr<Visual> square = new Visual;
};

TEST_F(Scene, LightSpreadsAroundWhatGlows) {
  EXPECT_EQ(LightAt(160, 90), 765);
  EXPECT_EQ(LightAt(186, 90), 0) << "a plain picture doesn't glow";
  square->effect = GetOrLoadResource<RenderResource>("data\\effects\\light.fx", true);
  EXPECT_EQ(LightAt(160, 90), 765);
  EXPECT_GT(LightAt(186, 90), 20);
  EXPECT_EQ(LightAt(240, 90), 0);
}

TEST_F(Scene, SlowMotionLeavesLightAroundTheCursor) {
  square->size = {12, 12};
  const Vector2 middle(0.5f, 0.5f);
  SetEffectTarget(0, middle);
  SetEffectStrength(0, 1);
  EXPECT_EQ(LightAt(160, 90), 765);
  EXPECT_LT(LightAt(210, 90), 700);
  SetEffectStrength(0, 0);
  EXPECT_EQ(LightAt(210, 90), 765);

  // Each of two players has half of the picture.
  ShowEffectVisuals(true);
  SetEffectTarget(1, middle);
  SetEffectStrength(1, 1);
  EXPECT_LT(LightAt(210, 90), 700);
  EXPECT_EQ(LightAt(110, 90), 765);
}

}  // namespace
}  // namespace tavrin
