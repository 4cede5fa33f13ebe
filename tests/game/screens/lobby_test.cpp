#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <tuple>
#include <utility>

#include "game/board/match_messages.h"
#include "game/data/string_table.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/match/match_rules.h"
#include "game/match/match_steps.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/screens/match/match_lobby_screen.h"
#include "game/screens/match/match_players_screen.h"
#include "game/screens/match/match_search_screen.h"
#include "game/screens/match/match_start.h"
#include "game/screens/player_stats_screen.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"
#include "game/ui/text_grid.h"
#include "tests/game/match/party.h"
#include "tests/game/screens/picture_reader.h"
#include "tests/game/screens/title_in_play.h"

// Where players meet before a match.
namespace tavrin {
namespace {

struct Lobby : testing::Test {
  Lobby() {
    page->Start();
    ShowScreen(page);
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
    return layout->GetText(0)->text.utf8() + " " + layout->GetText(1)->text.utf8();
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
  for (int other : {0, 2}) page->match->GetMember(other)->SetReady(true);
  Frame();
  Frame();
  EXPECT_EQ(page->countdown_value->value, 1);
  Frame(kPadA);
  EXPECT_EQ(page->countdown_value->value, 0) << "a player needs more time";
  party.Frames(10 * 60);
  for (int frame = 0; frame < 4; ++frame) Frame(frame == 1 ? kPadA : 0);
  EXPECT_GT(page->start_time, TimerNowSeconds()) << "and then everybody has all of it again";
}

TEST_F(Lobby, NobodyPlaysAlone) {
  page->match = party.Use(1);
  for (const int other : {0, 2}) party.Leave(other);
  party.SetState(console::SessionState::kMatch);
  Frame();
  EXPECT_EQ(GetShownScreen().get(), page.get());
  EXPECT_TRUE(page->CurrentChild()) << "a word about it";
}

TEST_F(Lobby, ANewLeaderAsksAgainWhetherAllAreReady) {
  party.Use(1)->GetMember(2)->SetReady(true);
  party.Leave(0);
  Frame();
  EXPECT_FALSE(party.Use(2)->GetLocalMember()->IsReady());
}

TEST_F(Lobby, ResultsOfAllPlayersStandSideBySide) {
  MatchSession* const match = party.Use(1);
  match->SetName(title::Text{0x82003718});
  RegisterAndAttachObject(match, 0);
  for (int player = 0; player < 3; ++player) {
    const RefPtr<PlayerStatsRecord> record = new PlayerStatsRecord;
    record->statistics[kStatScore] = 1000 + player;
    record->statistics[kStatResult] = player == 0 ? +kResultLost : 7u;  // nobody knows the latter
    KeepStatistics(match, party.Player(1, player)->player_id, record);
  }
  const RefPtr<PlayerStatsScreen> results = new PlayerStatsScreen;
  results->Start();
  const TextGrid& table = *results->table;
  for (uint32_t player = 0; player < 3; ++player) {
    const auto text = [&](uint32_t row) {
      return table.cells[player * table.rows + row]->text.utf8();
    };
    EXPECT_EQ(text(kStatScore), "1,00" + std::to_string(player));
    EXPECT_EQ(text(kStatResult).empty(), player != 0);
  }
}

TEST_F(Lobby, NobodyIsReadyWhoLooksAtTheResults) {
  page->match = party.Use(1);
  page->has_results = true;
  Frame(kPadA);
  Frame();
  EXPECT_EQ(Row(1), "B lobby_ready");
  Frame(kPadX);
  EXPECT_FALSE(page->match->GetLocalMember()->IsReady());
}

TEST_F(Lobby, OneOfTheOthersIsAlwaysChosenInTheirList) {
  const RefPtr<MatchPlayersScreen> list = new MatchPlayersScreen;
  const auto list_match = [&] {
    party.SetState(console::SessionState::kMatch);
    party.Frame();
    list->match = party.Use(1);
    list->Start();
  };
  const auto is_chosen = [&](uint32_t row) {
    const auto* const layout = static_cast<const Layout*>(list->players->items[row].get());
    return Float4(layout->pictures[1].visuals[0]->GetColour()) != Float4(kWhite);
  };
  list_match();
  ASSERT_EQ(list->players->items.size(), 2u);
  EXPECT_TRUE(is_chosen(0) && !is_chosen(1));
  ShowScreen(list);
  ScreenManagerUpdate();
  GamepadRecord pad;
  pad.buttons = kPadDown;
  UpdatePadState(0, &pad);
  list->Update(0);
  EXPECT_TRUE(!is_chosen(0) && is_chosen(1));

  party.Leave(2);
  list_match();
  ASSERT_EQ(list->players->items.size(), 1u);
  EXPECT_TRUE(is_chosen(0)) << "whom the player had chosen isn't in the next match";
}

// Notes the terms of the match that is opened, and of those that are looked for.
struct Terms : Extends<Terms, console::SessionEngine> {
  Terms() : Extends(nullptr) {}
  Vector<console::PropertyRecord> offered, wanted;
  Be<uint32_t> public_places, private_places;
};
void Note(Vector<console::PropertyRecord>* terms, uint32_t count,
          const console::PropertyRecord* properties) {
  terms->clear();
  for (uint32_t i = 0; i < count; ++i) terms->push_back(properties[i]);
}
int32_t NoteOffer(Terms* terms, uint32_t, uint32_t, uint32_t public_places, uint32_t private_places,
                  uint32_t count, const console::PropertyRecord* properties, uint32_t,
                  const console::ContextRecord*) {
  terms->public_places = public_places;
  terms->private_places = private_places;
  Note(&terms->offered, count, properties);
  return 0;
}
void NoteWish(Terms* terms, uint32_t, uint32_t, uint32_t, uint32_t, uint32_t count,
              const console::PropertyRecord* properties, uint32_t, const console::ContextRecord*,
              Ptr<console::SessionQuery>*) {
  Note(&terms->wanted, count, properties);
}
GUEST_TABLE(Terms, 0, {kHost, Fn<NoteOffer>}, {kSearch, Fn<NoteWish>});

// A search that has found a match: two players are there, and two more may come.
struct Found : Extends<Found, console::SessionQuery> {
  console::PropertyRecord rules[2] = {MakeProperty(kJunkProperty, 1),
                                      MakeProperty(kSpeedProperty, 2)};
  console::SearchResultRecord match{};

  Found() {
    match.filled_public_places = match.open_public_places = 2u;
    match.property_count = 2u;
    match.properties = rules;
  }
  static uint32_t Status(Found*) { return kFinished; }
  static uint32_t Count(Found*) { return 1; }
  static console::SearchResultRecord* Get(Found* found, uint32_t) { return &found->match; }
};
GUEST_TABLE(Found, 0, {kGetStatus, Fn<Found::Status>}, {kGetResultCount, Fn<Found::Count>},
            {kGetResult, Fn<Found::Get>});

struct MatchMenus : tests::TitleInPlay {};

TEST_F(MatchMenus, LookForTheRulesThatOthersOffer) {
  auto* const terms = new Terms;
  FindMatchSession()->engine = terms;
  const auto set = [](const char* rule, int value) {
    SetValue(GetOrCreateTuningValue(rule), value);
  };
  for (const auto& [junk, speed] : {std::pair{0, 2}, std::pair{1, 0}}) {
    set(kJunkRule, junk), set(kWantedJunkRule, junk);
    set(kSpeedRule, speed), set(kWantedSpeedRule, speed);
    CreateHostStandardScreen();
    CreateSearchStandardScreen();
    ASSERT_EQ(terms->wanted.size(), 4u);
    for (const auto& wish : terms->wanted) {
      if (wish.id == console::kNetworkProperty) continue;
      const auto offer = std::ranges::find_if(terms->offered,
                                              [&](const auto& each) { return each.id == wish.id; });
      ASSERT_NE(offer, terms->offered.end());
      EXPECT_EQ(offer->value.int32, wish.value.int32) << std::hex << +wish.id;
    }
  }
}

TEST_F(MatchMenus, KeepPlacesForFriendsWhileThereAreAny) {
  auto* const terms = new Terms;
  FindMatchSession()->engine = terms;
  for (const auto& [places, open, reserved] : {std::tuple{5, 3, 2}, {2, 2, 0}}) {
    SetValue(GetOrCreateTuningValue(kPlacesRule), places);
    SetValue(GetOrCreateTuningValue(kPublicPlacesRule), 3);
    CreateHostStandardScreen();
    EXPECT_EQ(terms->public_places, static_cast<uint32_t>(open));
    EXPECT_EQ(terms->private_places, static_cast<uint32_t>(reserved));
  }
}

TEST_F(MatchMenus, TellWhatAFoundMatchIsLike) {
  tests::PictureReader picture;
  *kLanguageTexts = GetOrLoadResource<StringTable>("data\\strings\\en.txt", true);
  const RefPtr<MatchSearchScreen> page = new MatchSearchScreen;
  page->most = 9u;
  page->match->query = new Found;
  ShowScreen(page);
  SetValue(page->busy_value, true);
  Frames(200);
  for (const char* const text : {"2/4", "Speed: Fast", " Off"})
    EXPECT_TRUE(picture.Sees(text)) << picture.Read();
}

// Nobody can join its match.
struct Closed : Extends<Closed, console::SessionEngine> {
  Closed() : Extends(nullptr) {}
  Be<int32_t> reason;

  template <class Match>
  static int32_t Join(Closed* match, uint32_t, uint32_t, const Match*) {
    return match->reason;
  }
};
GUEST_TABLE(Closed, 0, {kJoin, Fn<Closed::Join<console::SearchResultRecord>>},
            {kJoinDescribed, Fn<Closed::Join<console::SessionDescription>>});

TEST_F(MatchMenus, TellWhyAMatchCannotBeJoinedOrGoOn) {
  const RefPtr<MatchSession> match = FindMatchSession();
  auto* const closed = new Closed;
  match->engine = closed;
  match->query = new Found;
  using console::SessionState;
  const std::pair<int32_t, const char*> reasons[] = {
      {console::kMatchIsGone, "data\\screens\\match_gone.scr"},
      {console::kFailed, "data\\screens\\online_error.scr"}};
  for (const auto& [reason, notice] : reasons) {
    closed->reason = reason;
    const console::SessionDescription invitation{};
    const std::function<void()> ways[] = {
        [&] { match->JoinSearchResult(0); },
        [&] { match->Tell(SessionEvents::kOnJoinRequest, 0u, &invitation); },
        [&] {
          match->Tell(SessionEvents::kOnState, SessionState::kMatch, SessionState::kIdle, reason);
        }};
    for (const auto& go : ways) {
      ShowScreenByName("data\\screens\\match_menu.scr");
      Frames(70);
      go();
      ASSERT_TRUE(GetShownScreen()->CurrentChild()) << notice;
      EXPECT_STREQ(GetShownScreen()->CurrentChild()->name(), notice);
      Press(kPadB);
    }
  }
}

}  // namespace
}  // namespace tavrin
