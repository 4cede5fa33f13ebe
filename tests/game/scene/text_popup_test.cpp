#include "game/scene/text_popup.h"

#include <gtest/gtest.h>

#include "game/engine/display_size.h"
#include "game/engine/resource_cache.h"
#include "game/render/render_context.h"
#include "game/scene/banner.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "tests/game/scene/world.h"

namespace tavrin {
namespace {

struct FlyingTexts : testing::Test, World {
  FlyingTexts() {
    SetScreenSize(1280, 720);
    Frame(1);
  }
  const RefPtr<RenderContext> scene = GetOrCreateResource<RenderContext>("ObjectLayer");
  const RefPtr<RenderContext> flat = GetOrCreateResource<RenderContext>("Flat2D");
};

TEST_F(FlyingTexts, PopupsGrowAndFade) {
  const auto definition = Load("popup/chain", R"(lifetime = 2 popup_text = "Chain 2"
    start_size = 72 end_size = 144 start_colour = (1 1 1 1) final_colour = (1 0 0 0))");
  const RefPtr<TextPopup> popup = static_cast<TextPopup*>(definition->Spawn({1, 2, 3}).get());
  const TextElement& text = *popup->text;
  EXPECT_EQ(text.text.utf8(), "Chain 2");
  EXPECT_FALSE(text.visible) << "before it has a place";

  Frame(0);
  EXPECT_TRUE(text.visible && text.faces_camera);
  EXPECT_EQ(scene->drawables.size(), 1u);
  EXPECT_EQ(Float3(text.local.position()), (Float3{1, 2, 3}));
  EXPECT_NEAR(text.size, 0.1f, 1e-6f);
  EXPECT_EQ(Float4(text.colour), (Float4{1, 1, 1, 1}));
  Frame(1);
  EXPECT_NEAR(text.size, 0.15f, 1e-6f);
  EXPECT_EQ(Float4(text.colour), (Float4{1, 0.5f, 0.5f, 0.5f}));
  Frame(1.1);
  EXPECT_FALSE(text.active);
  EXPECT_TRUE(context->objects.empty());
}

TEST_F(FlyingTexts, PopupsWithoutEndStayAsTheyBegin) {
  const auto definition = Load("popup/stays", "lifetime = -1 unit_scale = 1 start_size = 72");
  const RefPtr<TextPopup> popup = static_cast<TextPopup*>(definition->Spawn({}).get());
  Frame(100);
  EXPECT_NEAR(popup->text->size, 0.1f, 1e-6f);
  EXPECT_EQ(flat->drawables.size(), 1u);
  EXPECT_TRUE(scene->drawables.empty());
}

// The band takes half a second to come and to go, a text a quarter. Each has two seconds.
TEST_F(FlyingTexts, BannersCountDown) {
  const auto definition = Load("banner/start", "lifetime = 7 band_y = 360");
  ASSERT_TRUE(definition);
  static_cast<BannerDefinition*>(definition.get())->texts = [] {
    Vector<WideText<260>> texts;
    for (const char* text : {"3", "2", "1"}) texts.push_back(text);
    return texts;
  }();
  const RefPtr<Banner> banner = static_cast<Banner*>(definition->Spawn({}).get());
  EXPECT_EQ(flat->drawables.size(), 3u);
  // Places as parts of the picture's width.
  const auto x = [](const auto& node) { return node->local.position().x / GetScreenAspect(); };
  constexpr struct {
    float time;
    const char* text;
    float band, first, second;
  } kCases[] = {
      {0.25f, "3", 0, -1.5f, 2.5f}, {0.5f, "3", 0.5f, -0.5f, 1.5f}, {0.625f, "3", 0.5f, 0, 1},
      {1, "3", 0.5f, 0.5f, 0.5f},   {2.375f, "3", 0.5f, 1, 0},      {3, "2", 0.5f, 0.5f, 0.5f},
      {5, "1", 0.5f, 0.5f, 0.5f},   {6.75f, "1", 1, -0.5f, 1.5f},
  };
  float time = 0;
  for (const auto& c : kCases) {
    Frame(c.time - time);
    time = c.time;
    EXPECT_EQ(banner->texts[0]->text.utf8(), c.text) << time;
    EXPECT_NEAR(x(banner->band), c.band, 1e-3f) << time;
    EXPECT_NEAR(x(banner->texts[0]), c.first, 1e-3f) << time;
    EXPECT_NEAR(x(banner->texts[1]), c.second, 1e-3f) << time;
  }
  EXPECT_NEAR(banner->band->local.position().y, 0.5f, 1e-6f);
}

}  // namespace
}  // namespace tavrin
