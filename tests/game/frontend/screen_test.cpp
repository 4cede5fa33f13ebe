#include <gtest/gtest.h>

#include <algorithm>

#include "game/engine/active_user.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_base.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/sound/sound_group.h"
#include "game/ui/menu.h"
#include "tests/clock.h"
#include "tests/folder.h"
#include "tests/game/run_frames.h"

namespace tavrin {
namespace {

constexpr title::Text kPlainScreen{0x82007E88};

std::string events;

// A screen that notes what happens to it.
struct Page : Extends<Page, ScreenBase> {};
void Note(ScreenBase* page, char what) {
  const std::string name = page->name();
  events += std::string(events.empty() ? "" : " ") + name[name.size() - 5] + what;
}
void EnterPage(Page* page) { Note(page, '+'), OnScreenEntered(page); }
void LeavePage(Page* page) { Note(page, '-'), ScreenBaseOnLeave(page); }
void CoverPage(Page* page) { Note(page, '['); }
void UncoverPage(Page* page) { Note(page, ']'); }
void TellPage(Page* page, const char* command) { events += std::string(command) + page->name(); }
GUEST_TABLE(Page, 0, {kOnEnter, Fn<EnterPage>}, {kOnLeave, Fn<LeavePage>},
            {kOnCovered, Fn<CoverPage>}, {kOnUncovered, Fn<UncoverPage>},
            {kOnCommand, Fn<TellPage>});

// One that keeps its children, as games do.
struct Keeper : Extends<Keeper, ScreenBase> {};
void Keep(Keeper*) {}
GUEST_TABLE(Keeper, 0, {kOnEnter, Fn<Keep>}, {kOnLeave, Fn<Keep>});

// The frame loop of the title, with a clock and a pad of our own.
struct Screens : testing::Test {
  Screens() {
    InitTimers();
    RefreshUserXuids();
    RegisterNamedObject(kPlainScreen, Fn<Create<ScreenBase>>);
    RegisterNamedObject("Page", Fn<Create<Page>>);
    folder.Write("data/pages.cue", "");
    for (const char name : {'a', 'b', 'c', 'd'})
      folder.Write((std::string("data/") + name + ".scr").c_str(),
                   R"(class_name = "Page" b_b = { action = 6 } sound_group = "data\pages.cue")");
    events.clear();
  }

  void Frames(int count, uint16_t buttons = 0, float x = 0, float y = 0) {
    const auto axis = [](float value) { return static_cast<int16_t>(value * 32767); };
    tests::RunFrames(&clock, 0.02, count, {buttons, 0, 0, axis(x), axis(y), 0, 0});
  }
  void Press(uint16_t button) {
    Frames(1, button);
    Frames(1);
  }
  static std::string Name(const RefPtr<ScreenBase>& screen) {
    return screen ? std::string(screen->name()) : "none";
  }
  static ScreenBase* Shown() { return GetShownScreen().get(); }
  // Names of the children; the current one in brackets.
  static std::string Children(const ScreenBase* screen) {
    std::string names;
    for (uint32_t i = 0; i < screen->children.size(); ++i) {
      const char name = screen->children[i]->name()[5];
      names += static_cast<int32_t>(i) == screen->current_child ? std::string{'(', name, ')'}
                                                                : std::string{name};
    }
    return names;
  }

  tests::StoppedClock clock;
  tests::GameFolder folder;
};

TEST_F(Screens, AreWhatTheirFileSays) {
  folder.Write("data/all.scr", R"(
    b_y = { target = "data\b.scr" action = 1 }
    pad_up = { action = 4 }
    tuning_values = { 0 = "lamp" 1 = "LAMP" 2 = "door" }
    menu_items = { 0 = "data\missing.mnu" }
    return_to = no
    any_pad = yes
    presence_value = 0x11
    camera_target = (1 2 3)
    transition_length = 0.25
    nonsense = 3
    needs_online = yes)");
  const auto screen = GetOrCreateScreenByName("data/all.scr");
  ASSERT_TRUE(screen);
  EXPECT_EQ(GetOrCreateScreenByName("DATA\\ALL.scr"), screen);
  EXPECT_NE(CreateScreenByName("data/all.scr"), screen);
  EXPECT_EQ(screen->buttons[15].action, ButtonAction::kCommand);
  EXPECT_EQ(screen->buttons[15].target, "data\\b.scr");
  EXPECT_EQ(screen->buttons[0].action, ButtonAction::kChoose);
  EXPECT_EQ(screen->tuning_values.size(), 2u);
  EXPECT_EQ(screen->menus.size(), 1u);
  EXPECT_FALSE(screen->return_target);
  EXPECT_TRUE(screen->any_player);
  EXPECT_EQ(screen->presence_value, 17u);
  EXPECT_EQ(screen->camera_target.z, 3);
  EXPECT_EQ(screen->transition_length, 0.25f);
  EXPECT_FALSE(screen->needs_online) << "an unknown key ends the file";

  folder.Write("data/other.scr", "class_name = \"Nobody\"");
  EXPECT_FALSE(GetOrCreateScreenByName("data/other.scr"));
  EXPECT_FALSE(GetOrCreateScreenByName("data/nothing.scr"));
}

TEST_F(Screens, FollowEachOtherAndLeadBack) {
  ShowScreenByName("data/a.scr", 7);
  Frames(60);
  EXPECT_EQ(Shown()->parameter, 7u);
  EXPECT_TRUE(Shown()->IsActive());
  ShowScreenByName("data/b.scr");
  ShowScreenByName("data/b.scr", 5);
  EXPECT_EQ(Shown()->parameter, 0u) << "it was there already";
  Frames(20);
  EXPECT_EQ(events, "a+ b+") << "it fades for a second";
  Frames(40);
  EXPECT_EQ(events, "a+ b+ a-");
  EXPECT_EQ(Shown()->sound_group->stop_time, SoundGroup::kNever) << "they have the same music";
  Press(kPadB);
  EXPECT_EQ(Name(GetShownScreen()), "data\\a.scr");
  Press(kPadB);
  EXPECT_EQ(Name(GetShownScreen()), "data\\a.scr") << "there is nothing before it";
  Frames(60);
  EXPECT_EQ(events, "a+ b+ a- a+ b-");
}

TEST_F(Screens, HaveOthersOnTop) {
  ShowScreenByName("data/a.scr");
  Frames(1);
  ScreenBase* const a = Shown();
  a->OpenChild("data/b.scr", 3);
  a->OpenChild("data/c.scr");
  a->OpenChild("data/b.scr");
  EXPECT_EQ(Children(a), "bc(b)");
  Frames(60);
  EXPECT_TRUE(a->children[2]->IsActive());
  a->PopChild();
  a->ForwardChild();
  EXPECT_EQ(Children(a), "bc(b)");
  Press(kPadB);
  Frames(60);
  EXPECT_EQ(Children(a), "b(c)");
  Press(kPadB);
  EXPECT_EQ(Children(a), "(b)c");
  events.clear();
  Frames(60);
  EXPECT_EQ(events, "c-");
  EXPECT_EQ(Children(a), "(b)");
  const int32_t before = a->children[0]->last_update;
  Frames(2);
  EXPECT_NE(a->children[0]->last_update, static_cast<uint32_t>(before)) << "it still lives";

  events.clear();
  a->CloseChildren();
  Frames(1);
  a->OpenChild("data/a.scr");  // not on top of itself
  EXPECT_EQ(a->current_child, -1);
  a->OpenChild("data/d.scr");
  EXPECT_EQ(Children(a), "(d)");
  EXPECT_EQ(events, "a] a[ b- d+");
  a->ReplaceChild("data/c.scr");
  EXPECT_EQ(Children(a), "(c)");
  EXPECT_EQ(events, "a] a[ b- d+ d- c+");
  ShowScreenByName("data/d.scr");
  Frames(60);
  EXPECT_EQ(events, "a] a[ b- d+ d- c+ d+ a- c-") << "a screen takes its children along";
}

TEST_F(Screens, StandByThemselvesAfterTheyWereChildren) {
  ShowScreenByName("data/a.scr");
  Shown()->OpenChild("data/b.scr");
  ShowScreenByName("data/b.scr");
  EXPECT_FALSE(Shown()->parent);
  Frames(60);
  Shown()->OpenChild("data/a.scr");
  EXPECT_EQ(Children(Shown()), "(a)");
  ShowScreenByName("data/a.scr");
  Shown()->OpenChild("data/b.scr");  // it still fades out, with this one on top
  Frames(60);
  EXPECT_EQ(Children(Shown()), "(b)");
}

TEST_F(Screens, TakeChildrenAlongThatTheyKept) {
  RefPtr<ScreenBase> keeper = new ScreenBase;
  keeper->OpenChild("data/b.scr");
  Frames(3);
  keeper = nullptr;
  Frames(3);
  EXPECT_EQ(events, "b+ b-");
}

TEST_F(Screens, ComeBackWithChildrenThatOthersHadOpen) {
  const RefPtr<ScreenBase> keeper = new Keeper;
  ShowScreen(keeper);
  keeper->OpenChild("data/b.scr");
  Frames(60);
  ShowScreenByName("data/a.scr");
  Frames(60);
  Shown()->OpenChild("data/b.scr");
  Frames(60);
  Press(kPadB);
  Frames(60);
  EXPECT_EQ(events, "b+ a+ a[ b+ a] b-");
  Press(kPadB);
  EXPECT_EQ(GetShownScreen(), keeper);
  EXPECT_EQ(Children(keeper.get()), "(b)");
  Frames(60);
  Press(kPadB);
  EXPECT_EQ(keeper->current_child, -1);
}

TEST_F(Screens, SwitchTheirTuningValues) {
  folder.Write("data/x.scr", "tuning_values = { 0 = \"one\" 1 = \"both\" }");
  folder.Write("data/y.scr", "tuning_values = { 0 = \"two\" 1 = \"both\" }");
  const auto values = [] {
    std::string all;
    for (const char* const name : {"one", "both", "two"})
      all += GetOrCreateTuningValue(name)->value == 1.0 ? '1' : '0';
    return all;
  };
  ShowScreenByName("data/x.scr");
  EXPECT_EQ(values(), "110");
  Shown()->OpenChild("data/y.scr");
  EXPECT_EQ(values(), "111") << "the screen is still there below its child";
  Shown()->PopChild();
  EXPECT_EQ(values(), "110");
  ShowScreenByName("data/y.scr");
  EXPECT_EQ(values(), "011");
}

TEST_F(Screens, LeadThroughMenus) {
  folder.Write("data/menu.scr", R"(
    menu_items = { 0 = "data\left.mnu" 1 = "data\right.mnu" }
    b_a = { action = 4 } b_b = { action = 6 } b_x = { action = 9 target = "go " })");
  folder.Write("data/left.mnu", R"(items = {
    0 = { label_key = "Nothing" selectable = no }
    1 = { label_key = "Next" target = "data\b.scr" flags = 4 }
    2 = { }
    3 = { label_key = "Sound" target = "data\c.scr" action = 1 caption = "How loud?" }
    4 = { label_key = "Last" } })");
  folder.Write("data/right.mnu",
               "items = { 0 = { label_key = \"Level\" shown_tuning = \"level\" } }");
  ShowScreenByName("data/menu.scr");
  Frames(2);
  ScreenBase* const screen = Shown();
  Menu* const menu = screen->menus[0].get();
  EXPECT_EQ(menu->selected, 1u) << "the first that can be chosen";
  Press(kPadDown);
  EXPECT_EQ(menu->selected, 3u);
  EXPECT_EQ(menu->caption->text.utf8(), "How loud?");
  for (int i = 0; i < 2; ++i) Press(kPadDown);
  EXPECT_EQ(menu->selected, 1u) << "it goes round";
  Press(kPadUp);
  EXPECT_EQ(menu->selected, 4u);
  Press(kPadUp);
  EXPECT_EQ(menu->selected, 3u);
  Press(kPadA);
  EXPECT_EQ(Name(screen->CurrentChild()), "data\\c.scr");
  Press(kPadB);
  EXPECT_EQ(screen->current_child, -1);

  Press(kPadUp);
  Press(kPadA);
  EXPECT_EQ(Name(GetShownScreen()), "data\\b.scr");
  EXPECT_EQ(Shown()->parameter, 4u);
  Press(kPadB);
  EXPECT_EQ(Shown(), screen);

  Press(kPadRightShoulder);
  EXPECT_EQ(screen->selected_menu, 1);
  Press(kPadRightShoulder);
  EXPECT_EQ(screen->selected_menu, 1);
  Press(kPadLeftShoulder);
  EXPECT_EQ(screen->selected_menu, 0);

  // A player with only the arrows of a keyboard gets everywhere, too.
  const auto level = GetOrCreateTuningValue("level");
  level->maximum = 5.0;
  Press(kPadRight);
  EXPECT_EQ(screen->selected_menu, 1);
  for (const uint16_t button : {kPadRight, kPadRight, kPadRight, kPadLeft}) Press(button);
  EXPECT_EQ(level->value, 2.0);
  EXPECT_EQ(screen->menus[1]->items[0].value_text->text.utf8(), level->text.c_str());
  EXPECT_EQ(level->text, "2");
  Press(kPadLeftShoulder);
  screen->buttons[3].action = ButtonAction::kBack;
  Press(kPadRight);
  EXPECT_EQ(screen->selected_menu, 0) << "the screen has another use for the button";
}

TEST_F(Screens, MenusComeAndGoAlongTheirPaths) {
  folder.Write("data/in.path", "keys = { 0 = { time = 0 } 1 = { time = 1 position = (1 0 0) } }");
  folder.Write("data/out.path", "keys = { 0 = { time = 0 } 1 = { time = 1 position = (0 1 0) } }");
  folder.Write("data/a.mnu", R"(items = { 0 = { label_key = "Go" } }
    enter_path = "data\in.path" leave_path = "data\out.path")");
  folder.Write("data/one.scr", R"(menu_items = { 0 = "data\a.mnu" })");
  folder.Write("data/two.scr", "");
  ShowScreenByName("data/one.scr");
  Frames(90);
  const RefPtr<Menu> menu = Shown()->menus[0];
  const auto place = [&] {
    return Float3(menu->node->local.position()) - Float3(menu->path_offset);
  };
  EXPECT_FLOAT_EQ(place().x, 1);
  ShowScreenByName("data/two.scr");
  Frames(90);
  EXPECT_FLOAT_EQ(place().x, 0);
  EXPECT_FLOAT_EQ(place().y, 1);
}

TEST_F(Screens, LeaveTheirMenuToTheNextOne) {
  folder.Write("data/in.path", "keys = { 0 = { time = 0 } 1 = { time = 1 position = (1 0 0) } }");
  folder.Write("data/a.mnu", R"(items = { 0 = { label_key = "Go" } } enter_path = "data\in.path")");
  for (const char* const name : {"data/one.scr", "data/two.scr", "data/over.scr"})
    folder.Write(name, R"(menu_items = { 0 = "data\a.mnu" })");
  folder.Write("data/none.scr", "");
  ShowScreenByName("data/one.scr");
  Frames(60);
  const RefPtr<Menu> menu = Shown()->menus[0];
  const Float3 place = menu->node->local.position();
  ShowScreenByName("data/two.scr");
  for (int frame = 0; frame < 60; ++frame) {
    Frames(1);
    EXPECT_EQ(Float3(menu->node->local.position()), place);
  }
  EXPECT_TRUE(menu->node->visible);
  ShowScreenByName("data/none.scr");
  Frames(60);
  ShowScreenByName("data/one.scr");
  Frames(20);
  ShowScreenByName("data/two.scr");  // goes on where the menu is
  for (float before = menu->node->local.position().x, now; before < place.x; before = now) {
    Frames(1);
    now = menu->node->local.position().x;
    ASSERT_GT(now, before);
    ASSERT_LT(now, before + 0.1f);
  }
  Shown()->OpenChild("data/over.scr");
  Frames(60);
  Shown()->PopChild();
  Frames(60);
  EXPECT_TRUE(menu->node->visible);
  ShowScreenByName("data/none.scr");
  Frames(60);
  EXPECT_FALSE(menu->node->visible);
}

TEST_F(Screens, DrawMenusOverTheirBackdrops) {
  for (const char* const name : {"left", "right", "ask"}) {
    folder.Write((std::string("data/") + name + ".mnu").c_str(), R"(
      backdrop_texture = "wood.dds" title_key = "Wood" items = { 0 = { label_key = "Oak" } })");
  }
  folder.Write("data/two.scr", R"(menu_items = { 0 = "data\left.mnu" 1 = "data\right.mnu" })");
  folder.Write("data/ask.scr", R"(menu_items = { 0 = "data\ask.mnu" })");
  ShowScreenByName("data/two.scr");
  const RefPtr<ScreenBase> page = Shown();
  page->OpenChild("data/ask.scr");
  Frames(2);
  int32_t below = 0;
  for (const auto& menu : {page->menus[1], page->menus[0], page->children[0]->menus[0]}) {
    EXPECT_GT(menu->items[0].label->layer, menu->backdrop.visual->layer);
    EXPECT_GT(menu->title->layer, menu->backdrop.visual->layer);
    EXPECT_GE(menu->backdrop.visual->layer, below) << "covers the texts of those before";
    below = menu->items[0].label->layer + 1;
  }
}

TEST_F(Screens, MoveOnWhileAStickIsHeld) {
  folder.Write("data/menu.scr", "menu_items = { 0 = \"data\\volume.mnu\" }");
  folder.Write("data/volume.mnu", R"(items = {
    0 = { label_key = "Music" shown_tuning = "music" } 1 = { label_key = "Voices" } })");
  const auto music = GetOrCreateTuningValue("music");
  music->maximum = 3.0;
  ShowScreenByName("data/menu.scr");
  Frames(20);
  Frames(51, 0, 1, 0);  // a little more than a second
  EXPECT_EQ(music->value, 3.0);
  Frames(8, 0, -1, 0);
  EXPECT_EQ(music->value, 2.0);
  int moves = 0;
  for (uint32_t i = 0, selected = Shown()->menus[0]->selected; i < 100; ++i) {
    Frames(1, 0, 0, -1);
    moves += selected != Shown()->menus[0]->selected;
    selected = Shown()->menus[0]->selected;
  }
  EXPECT_NEAR(moves, 9, 1) << "in two seconds";
}

TEST_F(Screens, StandWithoutTheirFiles) {
  folder.Write("data/menu.scr", R"(menu_items = { 0 = "data\no.mnu" 1 = "data\empty.mnu" }
    item_list = "data\no.lst" sound_group = "data\no.snd" b_a = { action = 4 })");
  folder.Write("data/empty.mnu", "");
  ShowScreenByName("data/menu.scr");
  Frames(5);
  for (const uint16_t button : {kPadA, kPadDown, kPadRightShoulder, kPadA, kPadDown}) Press(button);
  EXPECT_EQ(Name(GetShownScreen()), "data\\menu.scr");
}

}  // namespace
}  // namespace tavrin
