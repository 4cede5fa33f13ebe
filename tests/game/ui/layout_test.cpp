#include "game/ui/layout.h"

#include <gtest/gtest.h>

#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/ui/bar_meter.h"
#include "game/ui/carousel.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

struct Layouts : testing::Test {
  tests::GameFolder folder;

  Layouts() { InitTimers(); }

  RefPtr<Layout> Load(std::string_view text) {
    folder.Write("data/layouts/test.lay", text);
    const RefPtr<Layout> layout = new Layout;
    layout->Load("data/layouts/test.lay");
    return layout;
  }
  static std::string TextOf(const RefPtr<Layout>& layout, int row) {
    return ToUtf8(layout->texts[row].element->shown_text);
  }
  static int CountVisible(const LayoutPictures& group) {
    int count = 0;
    for (const auto& visual : group.visuals) count += visual->visible;
    return count;
  }
};

TEST_F(Layouts, PlaceTheirPartsInScreenHeights) {
  const auto layout = Load(
      "position = (72 360 0)\n"
      "pictures = { 0 = { place_xy = (0 72) visual_size = (36 72) visual_count = 3\n"
      "                   visual_step = (72 0) } }\n"
      "texts = { 0 = { text_key = \"hello\" place_xy = (720 0) } }\n"
      "carousels = { 0 = { focus_offset = (0 0 72) } }");
  EXPECT_FLOAT_EQ(layout->GetCarousel(0)->pop_out.z, 0.1f);
  EXPECT_FLOAT_EQ(layout->local.position().x, 0.1f);
  EXPECT_FLOAT_EQ(layout->local.position().y, 0.5f);
  const auto& pictures = layout->pictures[0].visuals;
  ASSERT_EQ(pictures.size(), 3u);
  EXPECT_FLOAT_EQ(pictures[2]->local.position().x, 0.025f + 0.2f) << "its centre";
  EXPECT_FLOAT_EQ(pictures[2]->local.position().y, 0.15f);
  EXPECT_FLOAT_EQ(pictures[2]->size.y, 0.1f);
  EXPECT_FLOAT_EQ(layout->texts[0].element->local.position().x, 1);
  EXPECT_EQ(TextOf(layout, 0), "hello");
}

TEST_F(Layouts, FollowTuningValues) {
  const auto layout = Load(
      "pictures = { 0 = { visual_count = 5 count_tuning = \"lives\" } }\n"
      "texts = { 0 = { text_tuning = \"coins\" } 1 = { text_tuning = \"coins\" raw_number = yes }\n"
      "          2 = { text_tuning = \"mode\" } }\n"
      "meters = { 0 = { value_tuning = \"power\" } }");
  const std::pair<double, int> counts[] = {{2.7, 2}, {0, 0}, {7, 5}, {-1, 5}};
  for (const auto& [value, shown] : counts) {
    GetOrCreateTuningValue("lives")->value = value;
    layout->DrawContent();
    EXPECT_EQ(CountVisible(layout->pictures[0]), shown) << value;
  }

  const auto coins = GetOrCreateTuningValue("coins"), mode = GetOrCreateTuningValue("mode");
  coins->Set(12'345);
  mode->kind = TuningValue::kChoice;
  for (const char* text : {"easy", "fair", "hard"}) mode->options.push_back({text});
  mode->Set(4);
  GetOrCreateTuningValue("power")->value = 0.25;
  layout->DrawContent();
  EXPECT_EQ(TextOf(layout, 0), "12,345");
  EXPECT_EQ(TextOf(layout, 1), "12345");
  EXPECT_EQ(TextOf(layout, 2), "fair");
  EXPECT_EQ(layout->meters[0].meter->target, 0.25f);
  coins->Set(0);
  layout->DrawContent();
  EXPECT_EQ(TextOf(layout, 0), "0");
  EXPECT_EQ(TextOf(layout, 1), "");
}

TEST_F(Layouts, KeepTheTextOfTheirFileUntilAValueIsSet) {
  const auto layout =
      Load("texts = { 0 = { text_key = \"nobody\" text_tuning = \"best\" flash_time = 1 } }");
  layout->DrawContent();
  EXPECT_EQ(TextOf(layout, 0), "nobody");
  const auto best = FindTuningValue("best");
  best->Set(70);
  best->change_time = best->change_time - 5;  // while the layout was hidden
  layout->DrawContent();
  EXPECT_EQ(TextOf(layout, 0), "70");
  EXPECT_EQ(layout->texts[0].element->colour.a, 1);
}

TEST_F(Layouts, AreCopiedWithPartsOfTheirOwn) {
  const auto first = Load(
      "texts = { 0 = { text_key = \"a\" } 1 = { text_tuning = \"lives\" } } meters = { 0 = {} }");
  FindTuningValue("lives")->Set(3);
  first->DrawContent();
  const RefPtr<Layout> second = new Layout;
  second->CopyFrom(first);
  second->SetTextByKey(0, "b");
  EXPECT_EQ(TextOf(first, 0), "a");
  EXPECT_EQ(TextOf(second, 0), "b");
  second->DrawContent();
  EXPECT_EQ(TextOf(second, 1), "3");
  const RefPtr<BarMeter> meter = second->meters[0].meter;
  EXPECT_EQ(meter->style.get(), &second->meters[0].properties);
  second->Clear();
  EXPECT_FALSE(meter->style) << "a meter on the screen looks at its record";
}

TEST_F(Layouts, MayHoldOthersButNotThemselves) {
  const auto layout = Load("carousels = { 0 = { items = { 0 = \"data/layouts/test.lay\" } } }");
  int depth = 0;
  for (RefPtr<Layout> item = layout; item && !item->carousels.empty(); ++depth) {
    const RefPtr<Carousel> carousel = item->GetCarousel(0);
    item = static_cast<Layout*>(carousel->items[0].get());
  }
  EXPECT_EQ(depth, 8);
}

TEST_F(Layouts, HaveNoPartsBeyondTheLast) {
  const auto layout = Load("texts = { 0 = { color = (1 0 0 1) } }");
  for (const int row : {-1, 1}) {
    layout->SetTextByKey(row, "a");
    layout->SetPictureVisible(row, false);
    layout->TurnToNext(row);
    EXPECT_FALSE(layout->GetText(row));
    EXPECT_EQ(layout->GetTextColour(row).g, 1) << "white";
  }
  EXPECT_EQ(layout->GetTextColour(0).g, 0);
}

}  // namespace
}  // namespace tavrin
