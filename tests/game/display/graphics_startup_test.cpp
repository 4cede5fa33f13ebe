#include "game/display/graphics_startup.h"

#include <gtest/gtest.h>

#include "game/core/globals.h"
#include "game/engine/display_size.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/camera.h"
#include "game/render/display_settings.h"
#include "game/render/frame.h"
#include "game/render/material.h"
#include "game/render/render_context.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"
#include "game/scene/screen_picture.h"
#include "runtime/file_system.h"
#include "tests/gpu/offscreen.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

struct Startup : testing::Test {
  Startup() {
    kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
    InitTimers();
    DisplaySettings& display = *GetDisplaySettings();
    display.width = 320u;
    display.height = 180u;
    display.tiling.tiles.clear();
    for (const int32_t top : {0, 64, 128})
      display.tiling.tiles.push_back({{0, top, 320, top + 64}});
    InitGraphics();
  }
  ~Startup() override {
    visuals.clear();
    ReleaseGlobals();
    kiv::filesystem::GetFileSystem().Unregister("game:");
  }

  void Show(RenderContext* context, ScreenPicture::Quad quad, Float4 colour) {
    ScreenPicture* const visual = visuals.emplace_back(new ScreenPicture).get();
    visual->SetTextureByName("data\\gfx\\white.dds");
    visual->quad = quad;
    visual->layer = static_cast<int32_t>(visuals.size());
    visual->material->vectors[0] = colour;
    context->AddDrawable(visual);
  }

  const tests::Offscreen offscreen;
  std::vector<RefPtr<ScreenPicture>> visuals;
};

TEST_F(Startup, PutsTheSceneBehindWhatIsDrawnOnTheScreen) {
  constexpr title::Text kSceneTarget{0x82006058};
  const auto front = GetOrCreateResource<RenderContext>("Front");
  front->priority = 32'764u;
  RegisterRenderContext(front.get());
  Show(front.get(), ScreenPicture::Quad::kRight, {0, 0, 1, 0.2f});
  const auto scene = GetOrCreateResource<RenderContext>("Scene");
  scene->SetTargetByName(kSceneTarget);
  RegisterRenderContext(scene.get());
  Show(scene.get(), ScreenPicture::Quad::kWhole, {1, 0, 0, 1});
  for (int i = 0; i < 2; ++i) {
    UpdateTimers();
    GfxBeginFrame();
    GfxEndFrame();
  }
  const tests::Picture picture = offscreen.Capture();
  for (const int y : {5, 90, 175}) {  // one in each tile
    EXPECT_EQ(picture.At(80, y) & 0xFFFFFF, 0xFF0000u);
    EXPECT_EQ(picture.At(240, y) & 0xFFFFFF, 0xCC0033u);
  }
}

TEST_F(Startup, MakesWhatOthersFindByName) {
  EXPECT_EQ(GetScreenWidth(), 320);
  EXPECT_EQ(GetScreenAspect(), 320.0f / 180);
  const auto camera = FindResource<Camera>("DefaultCamera");
  ASSERT_TRUE(camera);
  EXPECT_EQ(camera->projection.m[3][0], -1.0f);  // begins in a corner
  const auto scene = FindResource<RenderTargetSet>("SceneTarget");
  ASSERT_TRUE(scene);
  EXPECT_EQ(scene->width, 320u);
  EXPECT_EQ(scene->height, 64u);
  EXPECT_TRUE(FindResource<RenderResource>("data\\effects\\standard.fx"));
  const RefPtr<RenderContext> context = new RenderContext;
  EXPECT_EQ(context->target, FindResource<RenderTargetSet>("MainTarget"));
}

}  // namespace
}  // namespace tavrin
