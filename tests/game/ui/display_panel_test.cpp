#include "game/ui/display_panel.h"

#include <gtest/gtest.h>

#include <atomic>

#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/render/frame.h"
#include "game/render/render_context.h"
#include "game/render/render_target_set.h"
#include "game/scene/text_element.h"
#include "game/ui/display_panel_list.h"
#include "guest/thread.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

struct DisplayPanels : testing::Test {
  tests::GameFolder folder;

  DisplayPanels() { InitTimers(); }

  RefPtr<DisplayPanel> Load(std::string_view text) {
    folder.Write("data/panels/test.pnl", text);
    return GetOrLoadResource<DisplayPanel>("data\\panels\\test.pnl", true);
  }
  static std::string TextOf(const RefPtr<DisplayPanel>& panel, int index) {
    return ToUtf8(panel->texts[index].element->shown_text);
  }
  // How far the panel is from its position after this share of its time.
  static float Offset(const RefPtr<DisplayPanel>& panel, double share) {
    panel->trigger->change_time = TimerNowSeconds() - share * panel->transition_time;
    UpdateDisplayPanels();
    return panel->root->visible ? panel->root->local.position().x - panel->position.x : -1;
  }
};

TEST_F(DisplayPanels, SlideInFromFarAndBrake) {
  const auto panel = Load(
      "position = (360 0 0) hidden_offset = (2 0 0) transition_time = 1000 trigger = \"help\"");
  EXPECT_FALSE(panel->root->visible);
  panel->SetShown(true);
  EXPECT_NEAR(Offset(panel, 0), 10, 0.01) << "five times as far as where it hides";
  EXPECT_NEAR(Offset(panel, 0.25), 2, 0.01);
  EXPECT_EQ(Offset(panel, 0.5), 0);
  EXPECT_EQ(Offset(panel, 5), 0);
  panel->SetShown(false);
  EXPECT_NEAR(Offset(panel, 0), 0, 0.01);
  EXPECT_NEAR(Offset(panel, 0.25), 1, 0.01);
  EXPECT_EQ(Offset(panel, 0.6), 2);
  EXPECT_EQ(Offset(panel, 1), -1) << "hidden";
}

TEST_F(DisplayPanels, ShowTheirValuesAlsoWithoutATrigger) {
  const auto panel = Load("texts = { 0 = { text_tuning = \"level\" } 1 = { text_key = \"a\" } }");
  EXPECT_TRUE(panel->root->visible);
  GetOrCreateTuningValue("level")->Set(1234);
  panel->SetNumber(1, 5);
  panel->SetNumber(2, 6);
  UpdateDisplayPanels();
  EXPECT_EQ(TextOf(panel, 0), "1,234");
  EXPECT_EQ(TextOf(panel, 1), "5");
}

TEST_F(DisplayPanels, AreUpdatedWhileSomebodyHasThem) {
  auto panel = Load("");
  EXPECT_EQ(kDisplayPanels->panels.size(), 1u);
  panel->Load(true);
  EXPECT_EQ(kDisplayPanels->panels.size(), 1u) << "once, also after another load";
  RemoveCachedResource(panel);
  UpdateDisplayPanels();
  EXPECT_EQ(kDisplayPanels->panels.size(), 1u);
  panel = nullptr;
  UpdateDisplayPanels();
  EXPECT_TRUE(kDisplayPanels->panels.empty());
}

// The loader, the worker that updates panels and the thread that draws are three different threads.
TEST_F(DisplayPanels, MayBeLoadedAgainWhileTheyAreDrawn) {
  const auto context = GetOrCreateResource<RenderContext>("Flat2D");
  context->SetTarget(new RenderTargetSet(64, 64, 0x18280186));
  RegisterRenderContext(context.get());
  const auto panel = Load(
      "render_context = \"Flat2D\" meters = { 0 = {} 1 = {} }\n"
      "pictures = { 0 = { visual_count = 9 scrolls = yes } } texts = { 0 = { text_key = \"a\" } }");
  std::atomic<int> running = 2;
  const auto repeat = [&running](auto step) {
    return guest::StartThread([&running, step] {
      for (int i = 0; i < 200; ++i) step();
      --running;
    });
  };
  ASSERT_TRUE(repeat([&] { panel->Load(true); }));
  ASSERT_TRUE(repeat(UpdateDisplayPanels));
  while (running) {
    GfxBeginFrame();
    DestroyPendingObjects();
  }
  for (int i = 0; i < 2; ++i) GfxBeginFrame();
  EXPECT_EQ(context->visited, 1u);
}

}  // namespace
}  // namespace tavrin
