#include "game/ui/carousel.h"

#include <gtest/gtest.h>

#include "game/core/field.h"
#include "game/data/settings_object.h"
#include "game/engine/timer_table.h"
#include "game/render/gfx.h"
#include "game/ui/scroll_list.h"
#include "tests/clock.h"
#include "tests/game/render/recorded_draws.h"

namespace tavrin {
namespace {

// Notes where it is drawn.
struct RowItem : Extends<RowItem, SceneNode> {
  Vector3 place;
  Be<float> scale, opacity = -1;
};
void DrawRowItem(RowItem* item) {
  item->place = GfxGetModelViewTop().position();
  item->scale = +GfxGetModelViewTop().m[0][0];
}
GUEST_TABLE(RowItem, 0, {kDrawContent, Fn<DrawRowItem>},
            {kSetOpacity, Fn<SetField<&RowItem::opacity>>});

struct Rows : testing::Test {
  Rows() {
    InitTimers();
    Pass(10);
  }
  void Pass(double seconds) {
    clock.Pass(seconds);
    UpdateTimers();
  }
  template <class T>
  std::vector<RefPtr<RowItem>> Fill(T* list, int count) {
    std::vector<RefPtr<RowItem>> items;
    for (int i = 0; i < count; ++i) list->items.push_back(items.emplace_back(new RowItem));
    return items;
  }
  tests::StoppedClock clock;
  RecordedDraws draws;
};

TEST_F(Rows, SlideToTheNextItem) {
  const RefPtr<Carousel> carousel = new Carousel;
  carousel->Next();
  EXPECT_EQ(carousel->current, 0);
  const auto items = Fill(carousel.get(), 3);
  carousel->step = Vector3(2, 0, 0);
  carousel->far_scale = 0.5f;
  carousel->slide_time = 1;
  carousel->Previous();
  draws.Draw(carousel.get());
  EXPECT_EQ(items[0]->place.x, 0.0f);
  EXPECT_EQ(items[0]->scale, 1.0f);
  EXPECT_EQ(items[2]->place.x, 4.0f);
  EXPECT_EQ(items[2]->scale, 0.5f);

  carousel->Next();
  EXPECT_EQ(carousel->GetCurrentItem().get(), items[1].get());
  draws.Draw(carousel.get());
  EXPECT_EQ(items[0]->place.x, 0.0f) << "it has yet to start";
  Pass(0.5);
  draws.Draw(carousel.get());
  EXPECT_EQ(items[0]->place.x, -1.0f);
  Pass(0.6);
  draws.Draw(carousel.get());
  EXPECT_EQ(items[0]->place.x, -2.0f);
  EXPECT_EQ(items[1]->place.x, 0.0f);

  carousel->window = 0.5f;
  carousel->layout = Carousel::Layout::kCentred;
  items[0]->opacity = -1;
  draws.Draw(carousel.get());
  EXPECT_EQ(items[0]->place.x, -2.0f);
  EXPECT_EQ(items[0]->opacity, 0.5f);
  EXPECT_EQ(items[1]->opacity, 1.0f);
  items[1]->active = false;
  draws.Draw(carousel.get());
  EXPECT_EQ(carousel->items.size(), 2u);

  carousel->layout = Carousel::Layout::kCurrent;
  carousel->Previous();
  draws.Draw(carousel.get());
  EXPECT_EQ(items[2]->place.x, 0.0f) << "back the way it came";
}

TEST_F(Rows, GiveNoItemThatThereIsnt) {
  const RefPtr<Carousel> carousel = new Carousel;
  Fill(carousel.get(), 2);
  for (const int32_t index : {2, 99, -1}) {
    carousel->SetCurrent(index);
    EXPECT_FALSE(carousel->GetCurrentItem()) << index;
  }
  carousel->Next();
  EXPECT_EQ(carousel->current, 0);
  draws.Draw(carousel.get());
}

TEST_F(Rows, LetTheirItemsSlideToNewPlaces) {
  GetSettings()->match_player_panel.place_change_time = 1;
  const RefPtr<ScrollList> list = new ScrollList;
  auto items = Fill(list.get(), 4);
  list->column_step = 0.5f;
  list->shown_count = 2;
  draws.Draw(list.get());
  EXPECT_EQ(Float3(items[1]->place), (Float3{0.5f, -2, 0}));
  EXPECT_EQ(Float3(items[3]->local.position()), (Float3{1.5f, -4, 0}));
  EXPECT_EQ(items[2]->scale, 0.0f) << "not shown";

  list->animated = true;
  Pass(2);
  draws.Draw(list.get());
  items[0]->active = false;
  draws.Draw(list.get());
  EXPECT_EQ(list->items.size(), 3u);
  draws.Draw(list.get());
  EXPECT_EQ(items[1]->local.position().y, -2.0f);
  Pass(0.5);
  draws.Draw(list.get());
  EXPECT_EQ(items[1]->local.position().y, -1.5f);
  Pass(1);
  draws.Draw(list.get());
  EXPECT_EQ(Float3(items[1]->local.position()), (Float3{0, -1, 0}));

  list->first_shown = 2;
  draws.Draw(list.get());
  EXPECT_EQ(items[3]->place.y, -1.0f);
  list->first_shown = 50;
  draws.Draw(list.get());
}

}  // namespace
}  // namespace tavrin
