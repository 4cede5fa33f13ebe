#include <gtest/gtest.h>

#include "console/notify.h"
#include "console/time.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/profile/catalogue.h"
#include "game/profile/purchases.h"
#include "game/profile/save_data.h"
#include "game/scene/screen_context.h"
#include "game/scene/text_element.h"
#include "game/screens/save_list_screen.h"
#include "game/screens/unlock_shop_screen.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"
#include "tests/clock.h"
#include "tests/folder.h"
#include "tests/game/run_frames.h"
#include "tests/game/screens/title_in_play.h"

namespace tavrin {
namespace {

constexpr title::Text kPlainScreen{0x82007E88};

// A player in a shop with two themes, a picture and a puzzle.
struct ShopScreens : testing::Test {
  ShopScreens() {
    InitTimers();
    RefreshUserXuids();
    LoadProfileAtStartup();
    RegisterNamedObject(kPlainScreen, Fn<Create<ScreenBase>>);
    RegisterNamedObject("UnlockShop", Fn<Create<UnlockShopScreen>>);
    RegisterNamedObject("SaveListScreen", Fn<Create<SaveListScreen>>);
    folder.Write("data/screens/shop.scr", "class_name = \"UnlockShop\"");
    folder.Write("data/screens/list.scr", "class_name = \"SaveListScreen\"");
    folder.Write("data/screens/purchase.scr",
                 "b_a = { action = 9 target = \"buy_item\" } b_b = { action = 6 }");
    folder.Write("data/layouts/page.lay", "carousels = { 0 = { item_step = (1 0 0) } }");
    folder.Write("data/layouts/shop.lay",
                 "carousels = { 0 = { items = { 0 = \"data\\layouts\\page.lay\""
                 " 1 = \"data\\layouts\\page.lay\" 2 = \"data\\layouts\\page.lay\" } } }");
    const std::string item =
        "texts = { 0 = {align_x=0} 1 = {align_x=0} 2 = {align_x=0} 3 = {align_x=0} }";
    for (const char* name : {"shop_theme", "shop_picture", "shop_stage", "save_entry"})
      folder.Write(("data/layouts/" + std::string(name) + ".lay").c_str(), item);
    folder.Write("data/layouts/save_list.lay", "carousels = { 0 = { item_step = (0 1 0) } }");

    config.themes.resize(2);
    config.themes[1].unlock_index = 1u;
    config.themes[1].price = 100u;
    config.picture_offers.resize(1);
    config.stages.resize(1);
    config.stages[0].stage_number = 11u;
    config.stages[0].stage_price = 20u;
    RebuildContentLists();
  }
  ~ShopScreens() { FinishSaving(); }

  void Frames(int count, uint16_t buttons = 0) {
    tests::RunFrames(&clock, 0.02, count, {buttons, 0, 0, 0, 0, 0, 0});
  }
  // Waits long enough for the next step.
  void Press(uint16_t button) {
    Frames(1, button);
    Frames(40);
  }
  template <class T>
  RefPtr<T> Show(const char* name) {
    ShowScreenByName(name);
    Frames(60);
    return static_cast<T*>(GetShownScreen().get());
  }

  tests::StoppedClock clock;
  const tests::UserFolder user;
  const tests::GameFolder folder;
  GameConfig& config = *GetGameConfig();
  SaveData& save = *GetSaveData();
};

TEST_F(ShopScreens, AskBeforeTheyTakeThePrice) {
  const auto shop = Show<UnlockShopScreen>("data\\screens\\shop.scr");
  ASSERT_TRUE(shop && shop->items);
  EXPECT_EQ(FindTuningValue("shop_themes")->value, 1);
  AddCredits(150);
  const auto is_marked = [&](int item) {
    return static_cast<Layout*>(shop->items->items[item].get())->GetText(3)->visible;
  };
  EXPECT_TRUE(is_marked(0)) << "everybody's";
  const auto price = static_cast<Layout*>(shop->items->items[1].get())->GetText(2);
  EXPECT_EQ(price->text.utf8(), "100");
  Press(kPadRight);
  EXPECT_EQ(shop->items->current, 1);
  EXPECT_FALSE(is_marked(1));
  Press(kPadA);
  EXPECT_EQ(save.credits, 150u);
  ASSERT_TRUE(shop->CurrentChild());
  Press(kPadA);
  EXPECT_FALSE(shop->CurrentChild());
  EXPECT_EQ(save.credits, 50u);
  EXPECT_TRUE(is_marked(1));
  Press(kPadA);
  EXPECT_FALSE(shop->CurrentChild()) << "it is the player's already";
  EXPECT_EQ(save.credits, 50u);

  Press(kPadDown);
  EXPECT_EQ(FindTuningValue("shop_themes")->value, 0);
  EXPECT_EQ(FindTuningValue("shop_pictures")->value, 1);
  EXPECT_EQ(shop->items->items.size(), 1u);
  Press(kPadDown);
  EXPECT_FALSE(is_marked(0)) << "a solution";
  EXPECT_TRUE(
      static_cast<Layout*>(shop->items->items[0].get())->GetText(0)->text.utf8().ends_with("12"));
  for (int i = 0; i < 2; ++i) Press(kPadA);
  EXPECT_TRUE(is_marked(0) && OwnsSolution(11));
  EXPECT_EQ(save.credits, 30u);
  Press(kPadUp);

  config.themes.resize(1);
  RebuildContentLists();
  NotifyShownScreen(uint32_t(console::Notification::kContentInstalled), 0);
  Press(kPadUp);
  EXPECT_EQ(shop->items->items.size(), 1u);
  EXPECT_EQ(shop->items->current, 0) << "the chosen theme is gone";

  EXPECT_TRUE(shop->layout->visible);
  Show<SaveListScreen>("data\\screens\\list.scr");
  EXPECT_FALSE(shop->layout->visible) << "other shelves would still be in sight";
}

TEST_F(ShopScreens, ListsGrowAndShrinkAtTheirEnd) {
  const auto list = Show<SaveListScreen>("data\\screens\\list.scr");
  ASSERT_TRUE(list && list->rows);
  EXPECT_EQ(list->layout->local.position().y, 0);
  const RefPtr<SaveListScreen> next = new SaveListScreen;
  EXPECT_EQ(next->layout->local.position().y, 1) << "it comes from above";
  EXPECT_FALSE(next->layout->visible) << "however long it is";
  save.themes.Set(1);
  EXPECT_EQ(list->rows->items.size(), 1u);
  Press(kPadY);
  EXPECT_EQ(CountThemeList(), 1) << "one theme stays";
  Press(kPadX);
  EXPECT_EQ(CountThemeList(), 2);
  EXPECT_EQ(list->rows->current, 1);
  auto* const row = static_cast<Layout*>(list->rows->items[1].get());
  EXPECT_EQ(row->GetText(1)->text.utf8(), "2");
  Press(kPadRight);
  EXPECT_EQ(save.theme_list[1], 1);
  for (int i = 0; i < 9; ++i) Press(kPadX);
  EXPECT_EQ(CountThemeList(), 6) << "three times as many as there are themes";
  for (int i = 0; i < 5; ++i) Press(kPadY);
  EXPECT_EQ(CountThemeList(), 1);
  EXPECT_EQ(list->rows->current, 0);
  EXPECT_EQ(save.theme_list[1], SaveData::kListEnd);

  for (int i = 0; i < 28; ++i) config.themes.push_back(config.themes[0]);
  RebuildContentLists();
  for (int i = 0; i < 40; ++i) Press(kPadX);
  EXPECT_EQ(CountThemeList(), SaveData::kListSize);
  EXPECT_EQ(save.music_level, SaveData::kFullLevel) << "what lies behind the list";
}

struct ShopOfTheTitle : tests::TitleInPlay {};

TEST_F(ShopOfTheTitle, TellsHowAPurchaseWentWhenTheQuestionIsGone) {
  BindPurchaseEffects();
  ShowScreenByName("data\\screens\\shop.scr");
  Frames(60);
  const RefPtr<ScreenBase> shop = GetShownScreen();
  for (const uint16_t button : {kPadRight, kPadA, kPadA}) {
    Press(button);
    Frames(30);
  }
  Frames(60);
  EXPECT_TRUE(shop->children.empty());
  EXPECT_FALSE(shop->context->objects.empty());
}

}  // namespace
}  // namespace tavrin
