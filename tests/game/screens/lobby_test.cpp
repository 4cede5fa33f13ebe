#include <gtest/gtest.h>

#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/scene/text_element.h"
#include "game/screens/match/match_lobby_screen.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"
#include "tests/game/match/party.h"

// Where players meet before a match.
namespace tavrin {
namespace {

struct Lobby : testing::Test {
  Lobby() {
    page->Start();
    ShowScreen(page, 0);
    ScreenManagerUpdate();
  }

  void Frame(uint16_t buttons = 0) {
    party.Frame();
    GamepadRecord pad;
    pad.buttons = buttons;
    UpdatePadState(0, &pad);
    page->Update(0);
  }
  std::string Row(int row) {
    Layout* const layout = page->rows[row].get();
    return LayoutGetRowElement(layout, 0)->text.utf8() + " " +
           LayoutGetRowElement(layout, 1)->text.utf8();
  }

  tests::Party party{3};
  const RefPtr<MatchLobbyScreen> page = new MatchLobbyScreen;
};

TEST_F(Lobby, StartsAMatchWhenAllAreReady) {
  // This player joins. The list of members comes a little later.
  page->match = new MatchSession;
  Frame();
  page->match = party.Use(1);
  Frame();
  EXPECT_EQ(page->players->current, 0) << "somebody is chosen";
  EXPECT_EQ(Row(0), "A lobby_waiting");
  EXPECT_EQ(Row(3), "slot_open ");
  EXPECT_EQ(Row(4), "slot_private ");

  Frame(kPadA);
  EXPECT_EQ(Row(1), "B lobby_ready");
  EXPECT_EQ(page->countdown_value->value, 0);
  for (int other : {0, 2}) GetSessionMember(page->match.get(), other)->SetReady(true);
  Frame();
  Frame();
  EXPECT_EQ(page->countdown_value->value, 1);
  Frame(kPadA);
  EXPECT_EQ(page->countdown_value->value, 0) << "a player needs more time";
}

TEST_F(Lobby, NobodyIsReadyWhoLooksAtTheResults) {
  page->match = party.Use(1);
  SetLobbyHasResults(page.get(), true);
  Frame(kPadA);
  Frame();
  EXPECT_EQ(Row(1), "B lobby_ready");
  Frame(kPadX);
  EXPECT_FALSE(GetLocalSessionMember(page->match.get())->IsReady());
}

}  // namespace
}  // namespace tavrin
