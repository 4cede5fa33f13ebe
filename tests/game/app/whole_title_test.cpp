#include <gtest/gtest.h>

#include <bit>
#include <cstdlib>
#include <deque>
#include <random>
#include <set>

#include "game/engine/active_user.h"
#include "game/frontend/screen_manager.h"
#include "game/profile/storage.h"
#include "game/render/frame.h"
#include "game/render/render_context.h"
#include "game/render/render_target_set.h"
#include "game/screens/play/game_screen.h"
#include "game/ui/menu.h"
#include "guest/heap.h"
#include "tests/game/app/played_title.h"
#include "tests/game/board/card_player.h"

// The sample title as a player meets it: from its first page on, with nothing but the pad.
namespace tavrin {
namespace {

constexpr int kArrival = 80;  // frames until a page has come in

// An entry of a page's menus. A list of them is the way from the first page to another one.
struct Choice {
  int menu;
  uint32_t item;
};
using Way = std::vector<Choice>;

ButtonAction ActionOf(const ScreenBase* screen, PadButton button) {
  return screen->buttons[std::countr_zero<uint32_t>(button)].action;
}

struct WholeTitleInPlay : testing::Test {
  ~WholeTitleInPlay() override {
    for (const std::string& line : title.TakeComplaints()) ADD_FAILURE() << line;
  }

  static std::string Name(const RefPtr<ScreenBase>& screen) {
    return screen ? screen->name() : "nothing";
  }
  // The name of the page, and of the question on top of it, if there is one.
  static std::string Place() { return Name(GetShownScreen()) + " " + Name(GetActiveScreen()); }
  bool IsAtStart() const { return Place() == start; }

  static Menu* GetMenu(const ScreenBase* screen, int menu) {
    return uint32_t(menu) < screen->menus.size() ? screen->menus[menu].get() : nullptr;
  }
  // All but the end of the title.
  static std::vector<Choice> ListChoices() {
    std::vector<Choice> choices;
    const auto screen = GetActiveScreen();
    if (!screen || ActionOf(screen.get(), kPadA) != ButtonAction::kChoose) return choices;
    for (int number = 0; const Menu* const menu = GetMenu(screen.get(), number); ++number)
      for (uint32_t item = 0; item < menu->items.size(); ++item)
        if (menu->items[item].IsSelectable()) choices.push_back({number, item});
    return choices;
  }

  // On the active player's pad, or on the other one.
  void Press(uint16_t button, bool other = false) {
    const bool second = (GetActiveUserIndex() == 1) != other;
    title.Press(second ? 0 : button, second ? button : 0);
  }
  void PressAndWait(uint16_t button, bool other = false) {
    Press(button, other);
    title.Frames(kArrival);
  }

  // Goes to an entry of the menus, and chooses it. Returns whether that did anything.
  bool Choose(Choice choice) {
    const RefPtr<ScreenBase> screen = GetActiveScreen();
    const Menu* const menu = GetMenu(screen.get(), choice.menu);
    if (!menu) return false;
    for (int i = 0; i < 4 && screen->selected_menu != choice.menu; ++i)
      Press(screen->selected_menu < choice.menu ? kPadRightShoulder : kPadLeftShoulder);
    for (int i = 0; i < 20 && menu->selected != choice.item; ++i) Press(kPadDown);
    EXPECT_EQ(screen->selected_menu, choice.menu) << Place();
    EXPECT_EQ(menu->selected, choice.item) << Place();
    const std::string before = Place();
    PressAndWait(kPadA);
    return Place() != before;
  }

  // One step back: with B or, from lessons, the button Back, or from the pause that Start opens
  // over a game, with Y or by its last entry. A page may ask first, and one for two players wants
  // both to leave.
  bool Leave() {
    const std::string before = Place();
    const bool is_child = GetShownScreen() != GetActiveScreen();
    const auto try_button = [&](uint16_t button, bool other = false) {
      PressAndWait(button, other);
      return Place() != before;
    };
    const auto agree = [&] {
      const auto active = GetActiveScreen();
      const bool asks = active && active != GetShownScreen();
      if (asks && ActionOf(active.get(), kPadA) == ButtonAction::kTellScreen) PressAndWait(kPadA);
      return true;
    };
    if (try_button(kPadB) || try_button(kPadBack)) return is_child || agree();
    if (try_button(kPadStart)) {
      if (ActionOf(GetActiveScreen().get(), kPadY) != ButtonAction::kNone)
        return try_button(kPadY) && agree();
      const auto choices = ListChoices();
      return !choices.empty() && Choose(choices.back());
    }
    return try_button(kPadB, true) || try_button(kPadB);
  }
  void LeaveAll() {
    ASSERT_FALSE(title.HasEnded());
    // While the cards fly in, a game can't be left.
    for (int i = 0; i < 8 && !IsAtStart(); ++i)
      ASSERT_TRUE(Leave() || Leave()) << "no way out of " << Place();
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

// Watches the frames that are recorded.
struct Eye : Extends<Eye, Drawable> {
  Be<uint32_t> frames, mixed_frames;
};
bool Look(Eye* eye) {
  ++eye->frames;
  if (IsScreenChanging()) ++eye->mixed_frames;
  return true;
}
GUEST_TABLE(Eye, 0, {kDraw, Fn<Look>});

TEST_F(WholeTitleInPlay, NoFrameShowsAPartOfTwoPages) {
  const RefPtr<Eye> eye = new Eye;
  const RefPtr<RenderContext> context = new RenderContext;
  context->SetTarget(new RenderTargetSet(1280, 720, 0));
  context->AddDrawable(eye.get());
  RegisterRenderContext(context.get());
  for (const uint32_t entry : {1, 3}) {
    EXPECT_TRUE(Choose({0, entry}));
    LeaveAll();
  }
  EXPECT_GT(eye->frames, 100u);
  EXPECT_EQ(eye->mixed_frames, 0u);
}

TEST_F(WholeTitleInPlay, AsksOnceForAnotherPlaceWhenAGameCouldNotBeKept) {
  SelectStorageDevice(4, false);
  const std::string too_long(42, 'a');
  EXPECT_FALSE(WriteContentFile(too_long.c_str(), WideText<8>("Game").c_str(), "1", 1));
  title.Frames(kArrival);
  EXPECT_STREQ(GetActiveScreen()->name(), kDeviceScreen);
  PressAndWait(kPadB);
  EXPECT_TRUE(IsAtStart()) << Place();
}

// A player who tries everything, but mostly plays cards.
class Player {
 public:
  Player(tests::PlayedTitle* title, uint32_t seed) : title_(title), random_(seed) {}

  int Below(size_t count) { return static_cast<int>(random_() % count); }

  // Plays for the next few frames.
  void Play() {
    const RefPtr<ScreenBase> shown = GetShownScreen(), active = GetActiveScreen();
    if (active && ActionOf(active.get(), kPadA) == ButtonAction::kQuit)
      return title_->Press(kPadB, kPadB);
    if (Below(300) == 0) return title_->Press(kPadStart);
    uint16_t first = AnyButton(), second = AnyButton();
    if (shown && shown->table == guest::virtual_table<GameScreen>.address() && Below(20))
      if (const PlayBoard* const board = static_cast<GameScreen*>(shown.get())->board)
        first = FindMove(board);
    title_->Frames(2, first, second);
    title_->Frames(2);
  }

 private:
  uint16_t AnyButton() {
    constexpr uint16_t kOften[] = {kPadUp, kPadDown, kPadLeft, kPadRight, kPadA, kPadA, kPadB};
    constexpr uint16_t kRarely[] = {kPadX, kPadY, kPadLeftShoulder, kPadRightShoulder};
    return Below(10) ? kOften[Below(std::size(kOften))] : kRarely[Below(std::size(kRarely))];
  }
  static uint16_t FindMove(const PlayBoard* board) {
    tests::CardPlayer player(board);
    for (int frame = 0; frame < 4; ++frame)
      if (const uint16_t buttons = player.Play().buttons) return buttons;
    return 0;
  }

  tests::PlayedTitle* const title_;
  std::mt19937 random_;
};

int ReadVariable(const char* name, int otherwise) {
  const char* const text = std::getenv(name);
  return text ? std::atoi(text) : otherwise;
}

// For longer, or in another way:
//   PLAY_MINUTES=10 PLAY_SEED=2 build/tests --gtest_filter=WholeTitleInPlay.IsPlayedForAMinute
TEST_F(WholeTitleInPlay, IsPlayedForAMinute) {
  constexpr int kUsualRounds = 60;  // by then, everything has been loaded once
  size_t most_use = SIZE_MAX;
  const int end = ReadVariable("PLAY_MINUTES", 1) * 3600;
  Player player(&title, ReadVariable("PLAY_SEED", 1));
  for (int round = 0; title.frames() < end; ++round) {
    LeaveAll();
    if (HasFatalFailure()) return;
    const size_t use = guest::GetHeapUse().now;
    EXPECT_LT(use, most_use) << "after round " << round;
    if (round == kUsualRounds) most_use = use + (1 << 20);
    // The entries of the first page take turns.
    auto choices = ListChoices();
    for (int entry = round * 3; !choices.empty(); entry = player.Below(100)) {
      Choose(choices[entry % choices.size()]);
      choices = ListChoices();
    }
    const int until = title.frames() + 100 + player.Below(500);
    while (title.frames() < until) player.Play();
  }
  EXPECT_FALSE(title.HasEnded());
}

TEST_F(WholeTitleInPlay, GamesLeaveNothingBehind) {
  size_t use = 0;
  for (int round = 0; round < 6; ++round) {
    for (const uint32_t game : {1, 3}) {  // against the clock, and endless
      ASSERT_TRUE(Choose({0, game}));
      title.Frames(200);
      LeaveAll();
      if (HasFatalFailure()) return;
    }
    if (round == 2) use = guest::GetHeapUse().now;
  }
  EXPECT_LE(guest::GetHeapUse().now, use + (64 << 10));
}

}  // namespace
}  // namespace tavrin
