#include <gtest/gtest.h>

#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/screens/option_list_screen.h"
#include "game/screens/page_carousel_screen.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"
#include "tests/clock.h"
#include "tests/folder.h"
#include "tests/game/run_frames.h"

namespace tavrin {
namespace {

// Pages that need no title data: a list of options, and texts side by side.
struct PlainPages : testing::Test {
  PlainPages() {
    InitTimers();
    RefreshUserXuids();
    folder.Write("data/layouts/options.lay", "carousels = { 0 = { item_step = (0 -72 0) } }");
    folder.Write("data/layouts/option_row.lay",
                 "texts = { 0 = { align_x = 0 } 1 = { align_x = 0 } }"
                 "pictures = { 0 = { visual_count = 1 } 1 = { visual_count = 1 }"
                 " 2 = { visual_count = 1 } }");
    folder.Write("data/layouts/page.lay",
                 "texts = { 0 = { align_x = 0 } 1 = { align_x = 0 } 2 = { align_x = 0 }"
                 " 3 = { visible_lines = 1 } }");
  }

  void Frames(int count, uint16_t buttons = 0) {
    tests::RunFrames(&clock, 0.02, count, {buttons, 0, 0, 0, 0, 0, 0});
  }
  // Waits long enough for the next step.
  void Press(uint16_t button) {
    Frames(1, button);
    Frames(30);
  }

  tests::StoppedClock clock;
  const tests::UserFolder user;
  const tests::GameFolder folder;
  GameConfig& config = *GetGameConfig();
};

TEST_F(PlainPages, OptionsChangeOneByOne) {
  const RefPtr<TuningValue> places = GetOrCreateTuningValue("places");
  places->minimum = 2;
  places->maximum = 4;
  places->Set(2);
  const RefPtr<TuningValue> rule = GetOrCreateTuningValue("rule");
  rule->SetOptions({"slow", "fast"});
  rule->FormatText();

  const RefPtr<OptionListScreen> page = new OptionListScreen;
  Vector<RefPtr<TuningValue>> options;
  options.push_back(places);
  options.push_back(rule);
  page->SetOptions(options);
  page->SetName("options");
  const float rest = config.options_carousel.position.y;
  EXPECT_LT(page->layout->local.position().y, rest) << "it hasn't come in yet";
  ShowScreen(page);
  Frames(60);
  EXPECT_EQ(page->layout->local.position().y, rest);

  const auto row = [&](int i) { return static_cast<Layout*>(page->carousel->items[i].get()); };
  const auto text = [&](int i, int of) { return row(i)->GetText(of)->text.utf8(); };
  const auto is_marked = [&](int i) { return +row(i)->pictures[1].visuals[0]->visible; };
  EXPECT_EQ(text(0, 1), "places");
  EXPECT_EQ(text(0, 0), "2");
  EXPECT_EQ(text(1, 0), "slow");
  EXPECT_TRUE(is_marked(0) && !is_marked(1));
  Press(kPadLeft);
  EXPECT_EQ(places->value, 2);
  Frames(120, kPadRight);
  EXPECT_EQ(text(0, 0), "4") << "it goes on while the button is held, up to the limit";
  Frames(30);
  Press(kPadDown);
  EXPECT_TRUE(!is_marked(0) && is_marked(1));
  Press(kPadRight);
  EXPECT_EQ(text(1, 0), "fast");
  Press(kPadDown);
  EXPECT_EQ(page->carousel->current, 1);
  Frames(1, kPadUp | kPadLeft);
  Frames(1);
  Frames(1, kPadLeft);
  EXPECT_EQ(page->carousel->current, 0);
  EXPECT_EQ(places->value, 4) << "one step at a time, also for a new press";
}

TEST_F(PlainPages, TextsTurnAndScroll) {
  config.page_carousel.page_layouts.resize(2);
  for (PathBuffer& file : config.page_carousel.page_layouts) file = "data\\layouts\\page.lay";
  RegisterNamedObject("PageCarousel", Fn<Create<PageCarouselScreen>>);
  folder.Write("data/screens/pages.scr", "class_name = \"PageCarousel\"");
  ShowScreenByName("data\\screens\\pages.scr");
  Frames(60);
  const RefPtr<PageCarouselScreen> page = static_cast<PageCarouselScreen*>(GetShownScreen().get());
  ASSERT_TRUE(page && page->carousel);
  ASSERT_EQ(page->carousel->items.size(), 2u);
  EXPECT_EQ(page->carousel->local.position().y, +config.page_carousel.position.y);

  Press(kPadRight);
  Press(kPadRight);
  EXPECT_EQ(page->carousel->current, 1);
  const auto text = static_cast<Layout*>(page->carousel->GetCurrentItem().get())->GetText(3);
  text->SetText("one\ntwo\nthree");
  Press(kPadDown);
  EXPECT_EQ(text->scroll_to, 1.0f);
  Press(kPadUp);
  EXPECT_EQ(text->scroll_to, 0.0f);
  Press(kPadLeft);
  EXPECT_EQ(page->carousel->current, 0);
}

}  // namespace
}  // namespace tavrin
