#include <gtest/gtest.h>

#include <deque>
#include <set>

#include "game/frontend/screen_manager.h"
#include "game/ui/menu.h"
#include "tests/game/app/played_title.h"

// The sample title as a player meets it: from its first page on, with nothing but the pad.
namespace tavrin {
namespace {

constexpr int kArrival = 80;  // frames until a page is there

// An entry of a page's menus. Several, one after the other, lead from the first page to another.
struct Choice {
  int menu;
  uint32_t item;
};
using Way = std::vector<Choice>;

struct WholeTitleInPlay : testing::Test {
  ~WholeTitleInPlay() override {
    for (const std::string& line : title.TakeComplaints()) ADD_FAILURE() << line;
  }

  static std::string Name(const RefPtr<ScreenBase>& screen) {
    return screen ? screen->name() : "nothing";
  }
  // The page, and the question over it if there is one.
  static std::string Place() { return Name(GetShownScreen()) + " " + Name(GetActiveScreen()); }
  bool IsAtStart() const { return Place() == start; }

  static ButtonAction ActionOfA(const ScreenBase* screen) {
    constexpr int kButtonA = 12;
    return screen->buttons[kButtonA].action;
  }
  static Menu* GetMenu(const ScreenBase* screen, int menu) {
    return uint32_t(menu) < screen->menus.size() ? screen->menus[menu].get() : nullptr;
  }
  // All but the end of the title.
  static std::vector<Choice> ListChoices() {
    std::vector<Choice> choices;
    const auto screen = GetActiveScreen();
    if (!screen || ActionOfA(screen.get()) != ButtonAction::kChoose) return choices;
    for (int number = 0; const Menu* const menu = GetMenu(screen.get(), number); ++number)
      for (uint32_t item = 0; item < menu->items.size(); ++item)
        if (menu->items[item].IsSelectable()) choices.push_back({number, item});
    return choices;
  }

  void Press(uint16_t button) {
    title.Press(button);
    title.Frames(kArrival);
  }

  // Goes to an entry of the menus, and chooses it. Answers whether something came of it.
  bool Choose(Choice choice) {
    const RefPtr<ScreenBase> screen = GetActiveScreen();
    const Menu* const menu = GetMenu(screen.get(), choice.menu);
    if (!menu) return false;
    for (int i = 0; i < 4 && screen->selected_menu != choice.menu; ++i)
      title.Press(screen->selected_menu < choice.menu ? kPadRightShoulder : kPadLeftShoulder);
    for (int i = 0; i < 20 && menu->selected != choice.item; ++i) title.Press(kPadDown);
    EXPECT_EQ(screen->selected_menu, choice.menu) << Place();
    EXPECT_EQ(menu->selected, choice.item) << Place();
    const std::string before = Place();
    Press(kPadA);
    return Place() != before;
  }

  // One step back: with B or, from lessons, the button Back, or by the last entry of the menu that
  // Start opens over a game. A page may ask first.
  bool Leave() {
    const std::string before = Place();
    const bool is_child = GetShownScreen() != GetActiveScreen();
    for (const uint16_t button : {kPadB, kPadBack}) {
      Press(button);
      if (Place() == before) continue;
      const auto active = GetActiveScreen();
      const bool asks = !is_child && active && active != GetShownScreen();
      if (asks && ActionOfA(active.get()) == ButtonAction::kTellScreen) Press(kPadA);
      return true;
    }
    Press(kPadStart);
    const auto choices = ListChoices();
    return Place() != before && !choices.empty() && Choose(choices.back());
  }
  void LeaveAll() {
    for (int i = 0; i < 8 && !IsAtStart(); ++i) ASSERT_TRUE(Leave()) << "no way out of " << Place();
    ASSERT_TRUE(IsAtStart()) << "the way out leads to " << Place();
  }

  tests::PlayedTitle title;
  const std::string start = (title.Frames(kArrival), Place());
};

TEST_F(WholeTitleInPlay, PagesLeadSomewhereAndBack) {
  std::set<std::string> known{start};
  for (std::deque<Way> ways{{}}; !ways.empty(); ways.pop_front()) {
    const Way way = ways.front();
    const auto go = [&] {
      LeaveAll();
      for (const Choice choice : way) Choose(choice);
    };
    go();
    const std::string page = Place();
    for (const Choice choice : ListChoices()) {
      if (Place() != page) go();
      if (HasFatalFailure()) return;
      const std::string target =
          GetMenu(GetActiveScreen().get(), choice.menu)->items[choice.item].target.c_str();
      EXPECT_TRUE(Choose(choice)) << page << ": nothing happens for " << target;
      if (!known.insert(Place()).second) continue;
      ways.push_back(way);
      ways.back().push_back(choice);
    }
  }
  EXPECT_GT(known.size(), 20u);
}

}  // namespace
}  // namespace tavrin
