#include <gtest/gtest.h>

#include <random>
#include <set>
#include <utility>

#include "game/board/floating_number_label.h"
#include "game/board/hand_history_strip.h"
#include "game/board/match_messages.h"
#include "game/data/game_config.h"
#include "game/data/string_table.h"
#include "game/engine/memory_stream.h"
#include "game/engine/tuning_value.h"
#include "game/match/match_cues.h"
#include "game/match/match_player_panel.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/scene/definition.h"
#include "game/scene/game_object.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/ui/display_panel.h"
#include "game/ui/layout.h"
#include "game/ui/scroll_list.h"
#include "tests/game/match/party.h"
#include "tests/game/render/recorded_draws.h"

// A match as its players see it, each on their own machine.
namespace tavrin {
namespace {

using console::SessionState;
using tests::Party;

RefPtr<NumberedMessage> GameOver() { return new MatchMessage(kPlayerOutMessage); }

TEST(Match, WhoMakesAHandIsPaidByAllOthers) {
  Party party(3);
  party.StartRound();
  for (int player = 0; player < 3; ++player) EXPECT_EQ(party.Amount(player), 50'000);
  party.PostHand(1, 100);
  party.Frames(4);
  EXPECT_EQ(party.Amount(1), 50'200);
  EXPECT_EQ(party.Amount(0), 49'900);
  EXPECT_EQ(party.Amount(2), 49'900);
  EXPECT_EQ(party.board(0)->labels.back()->number, -100);
  EXPECT_EQ(party.board(1)->labels.back()->number, 100) << "from each";
  const auto is_red = [&](int player) {
    const Colour& colour = party.board(player)->labels.back()->element->colour;
    return colour.r > 2 * colour.g;
  };
  EXPECT_TRUE(is_red(0));
  EXPECT_FALSE(is_red(1));
  for (int machine = 0; machine < 3; ++machine) {
    const MatchPlayerRecord* const winner = party.Player(machine, 1);
    EXPECT_EQ(winner->rank, 1);
    EXPECT_EQ(winner->panel->hands->rows.size(), 1u) << "it is shown once";
    EXPECT_EQ(party.Use(machine)->panels->items[0].get(), winner->panel.get());
  }
}

TEST(Match, EndsWhenOnePlayerIsLeftAndAllHaveToldWhatTheyDid) {
  Party party(3);
  party.StartRound();
  party.Post(0, GameOver());
  party.Frames(4);
  EXPECT_EQ(party.Place(0), 3);
  EXPECT_EQ(party.Amount(0), 0);
  EXPECT_EQ(party.Amount(1), 75'000) << "the others share what the player had";
  party.Post(0, GameOver());
  party.Frames(4);
  EXPECT_EQ(party.Place(0), 3) << "nobody is out twice";
  party.PostHand(2, 40'000);
  party.PostHand(2, 40'000);
  party.Frames(4);
  EXPECT_EQ(party.Place(1), 2);
  EXPECT_EQ(party.Place(2), 1);
  party.Post(2, GameOver());  // from a board that was full before this player knew
  party.Frames(4);
  EXPECT_EQ(party.Place(2), 1);
  EXPECT_EQ(party.Amount(2), 150'000);
}

TEST(Match, WhoOwesAllThatThereIsPlaysOnUntilTheScreenSaysOtherwise) {
  Party party(3);
  party.StartRound();
  party.PostHand(1, MatchPlayerRecord::kStartAmount);
  party.Frames(4);
  EXPECT_EQ(party.Amount(0), 0);
  EXPECT_EQ(party.Place(0), 0);
  party.Post(0, GameOver());
  party.Post(2, GameOver());
  party.Frames(4);
  EXPECT_EQ(party.Place(0) + party.Place(2), 2 + 3);
  EXPECT_EQ(party.Place(1), 1);
}

TEST(Match, GoesOnWhenTheMachineThatRunsItIsGone) {
  Party party(3);
  party.StartRound();
  party.PostHand(1, 1000);
  party.Frames(4);
  party.Leave(0);
  party.Frames(4);
  EXPECT_EQ(party.Amount(1) + party.Amount(2), 150'000);
  party.PostHand(2, 500);
  party.Frames(4);
  EXPECT_EQ(party.Amount(1) + party.Amount(2), 150'000);
  EXPECT_GT(party.Amount(1), party.Amount(2));
  party.Leave(2);
  party.Frames(4);
  EXPECT_EQ(party.Place(1), 1) << "the last one has won";
  EXPECT_EQ(party.Amount(1), 150'000);
}

TEST(Match, ALeaderWhoLeavesTakesNobodysPointsAlong) {
  Party party(4);
  party.StartRound();
  party.Leave(1);
  party.Leave(0);  // before it has shared out what the other one had
  party.Frames(4);
  EXPECT_EQ(party.Amount(2) + party.Amount(3), 200'000);
}

TEST(Match, WhoIsOutIsOutToTheNextLeaderToo) {
  for (const int out : {1, 2}) {
    SCOPED_TRACE(out);
    Party party(3);
    party.StartRound();
    party.SetSlow(0, true);
    party.Use(out)->SetPlayState(PlayState::kClosing);
    party.Post(out, GameOver());
    party.Frames(4);
    EXPECT_EQ(party.Player(out, out)->place, 0);
    party.Leave(0);
    party.Frames(4);
    EXPECT_EQ(party.Place(out), 2);
    EXPECT_EQ(party.Place(3 - out), 1);
  }
}

TEST(Match, WhatPlayersOfTheLastMatchHadIsGone) {
  Party party(4);
  party.StartRound();
  party.Use(0)->RequestEnd();
  party.Frames(2);
  party.SetState(SessionState::kLobby);
  party.Leave(3);
  party.Leave(2);
  party.Frames(2);
  party.SetState(SessionState::kMatch);
  party.Frames(2);
  party.Use(1)->SetPlayState(PlayState::kReady);
  party.Frames(4);
  EXPECT_EQ(party.Amount(0), 50'000);
}

TEST(Match, ANewLeaderBelievesWhatWasPlayedMeanwhile) {
  Party party(3);
  party.StartRound();
  party.SetSlow(1, true);
  party.SetSlow(2, true);
  party.Leave(0);
  for (int i = 0; i < 8; ++i) party.PostHand(2, 100);
  party.SetSlow(1, false);
  party.SetSlow(2, false);
  party.Frames(4);
  EXPECT_EQ(party.Amount(2), 75'000 + 800);
}

TEST(Match, ANewLeaderGoesOnWhereTheOldOneStopped) {
  auto& values = GetGameConfig()->round_values_b;
  for (const uint32_t each : {1, 5, 7}) values.push_back(each);
  Party party(3);
  party.StartRound();
  party.Frames(35 * 60);  // points become worth more for the first time
  const int32_t value = party.Use(1)->round_value;
  party.PostHand(1, 1000);
  party.Frame();
  party.SetSlow(1, true);
  party.Frames(4);
  party.Leave(0);
  party.SetSlow(1, false);
  party.Frames(4);
  EXPECT_EQ(party.Amount(1) - party.Amount(2), 3000 * value);
  EXPECT_EQ(party.Use(1)->round_value, value);
  EXPECT_EQ(party.Use(2)->round_value, value);
  EXPECT_EQ(party.Use(2)->current_seat, party.Use(1)->current_seat);
  party.Frames(35 * 60);
  EXPECT_EQ(party.Use(2)->round_value, 7);
}

TEST(Match, TheTurnGoesToThoseWhoPlay) {
  Party party(4);
  party.StartRound();
  const int out = (party.Use(0)->current_seat + 1) % 4;
  party.Post(out, GameOver());
  std::set<int> turns;
  for (int i = 0; i < 90 * 60; ++i) {
    party.Frame();
    turns.insert(party.Use(1)->current_seat);
  }
  EXPECT_EQ(turns.size(), 3u);
  EXPECT_FALSE(turns.contains(out));
  RecordedDraws draws;
  for (int player = 0; player < 4; ++player) {
    MatchPlayerPanel* const panel = party.Player(1, player)->panel.get();
    draws.Draw(panel);
    const auto frame = panel->layout->pictures[1].visuals[0]->material->GetTexture(0);
    EXPECT_EQ(frame.get() == panel->current_frame.get(), party.Use(1)->current_seat == player);
  }
}

// Counts how often it is heard.
struct Cue : Extends<Cue, Definition> {
  Be<int32_t> times;
  static RefPtr<GameObject> Play(Cue* cue, Vector3) {
    ++cue->times;
    return nullptr;
  }
};
GUEST_TABLE(Cue, 0, {kSpawn, Fn<Cue::Play>});

TEST(Match, EverybodyHearsHowTheyStand) {
  Party party(2);
  party.StartRound();
  for (int machine : {0, 1})
    for (auto& cue : party.Use(machine)->cues) cue = new Cue;
  // What each machine has played since the last call.
  const auto listen = [&](int machine) {
    std::string heard;
    for (const auto& [cue, letter] : {std::pair{kLeadTakenCue, '+'},
                                      {kLeadLostCue, '-'},
                                      {kLowPointsCue, '!'},
                                      {kSafePointsCue, '.'}}) {
      auto* const effect = static_cast<Cue*>(party.Use(machine)->cues[cue].get());
      if (effect->times != 0) heard += letter;
      effect->times = 0;
    }
    party.board(machine)->score = static_cast<uint32_t>(party.Amount(machine));
    return heard;
  };
  const struct {
    int winner;
    int32_t points;
    const char *first, *second;
  } hands[] = {{1, 100, "-", "+"}, {0, 40'000, "+", "!"}, {1, 10'000, "", "."}};
  for (int machine : {0, 1}) listen(machine);
  for (const auto& hand : hands) {
    party.PostHand(hand.winner, hand.points);
    party.Frames(4);
    EXPECT_EQ(listen(0), hand.first) << hand.points;
    EXPECT_EQ(listen(1), hand.second) << hand.points;
  }
}

TEST(Match, WhoHasTheTurnKeepsItWhenAnotherLeaves) {
  Party party(4);
  party.StartRound();
  const auto turn = [&] { return +party.Use(0)->players[party.Use(0)->current_seat]->player_id; };
  while (party.Use(0)->current_seat != 2) party.Frame();
  const uint64_t player = turn();
  party.Leave(1);
  party.Frames(4);
  EXPECT_EQ(turn(), player);
  const uint64_t next = party.Use(0)->players[party.Use(0)->current_seat + 1]->player_id;
  party.Leave(2);
  party.Frames(4);
  EXPECT_EQ(turn(), next);
}

TEST(Match, PlacesCountAmongThoseWhoPlayed) {
  Party party(3);
  party.StartRound();
  for (const int player : {1, 0}) {
    party.Post(player, GameOver());
    party.Frames(4);
  }
  party.TellStatistics();
  party.Frame();
  EXPECT_EQ(party.Result(2), 2);
  EXPECT_EQ(party.Result(0), 1);
  EXPECT_EQ(party.Result(1), 0);
}

// Whoever leads may run another program.
TEST(Match, NobodyLosesByAMatchThatHasNotBegunOrByAPlaceThatDoesNotExist) {
  Party party(2);
  party.SetState(SessionState::kMatch);
  party.Use(1)->SetPlayState(PlayState::kReady);
  party.TellStatistics();
  party.Frame();
  EXPECT_EQ(party.Result(1), -1) << "none is written";
  party.StartRound();
  const RefPtr<PlayerUpdate> update = new PlayerUpdate;
  update->subject = uint64_t{101};
  update->place = uint16_t{65535};
  party.Post(0, update);
  party.Frames(2);
  party.TellStatistics();
  party.Frame();
  EXPECT_EQ(party.Result(1), 0);
  party.SetState(SessionState::kAfterMatch);
  party.SetState(SessionState::kMatch);
  party.TellStatistics();
  party.Frame();
  EXPECT_EQ(party.Result(1), -1) << "the next match hasn't begun either";
}

TEST(Match, ThePointsOfWhoLeavesWhileCardsAreDealtStay) {
  Party party(3);
  party.StartRound();
  for (int machine = 0; machine < 3; ++machine)
    party.Use(machine)->SetPlayState(PlayState::kDealing);
  party.Frames(2);
  party.Leave(1);
  party.Frames(4);
  EXPECT_EQ(party.Amount(0), 75'000);
  EXPECT_EQ(party.Amount(2), 75'000);
  EXPECT_EQ(party.Use(2)->left_value->value, 1) << "the others are told";
  EXPECT_EQ(party.Use(2)->panels->items.size(), 2u);
}

TEST(Match, WhatWasSaidAfterAMatchDoesNotCountInTheNext) {
  Party party(2);
  party.StartRound();
  party.Use(0)->RequestEnd();
  party.Frames(2);
  // Nobody has a board in the lobby.
  PlayBoard* const boards[] = {party.board(0), party.board(1)};
  for (int machine : {0, 1}) {
    party.Use(machine)->board = nullptr;
    party.Post(machine, new PlayerStatsRecord);
    party.Post(machine, GameOver());
  }
  party.Frames(2);
  EXPECT_TRUE(party.Use(0)->incoming.empty()) << "it would pile up";
  party.StartRound();
  for (int machine : {0, 1}) party.Use(machine)->board = boards[machine];
  party.Frames(4);
  EXPECT_FALSE(party.Use(0)->HasAllStatistics());
  EXPECT_EQ(party.Player(0, 0)->place, 0);
}

// Players leave or drop out, and machines hang for a while.
TEST(Match, NoPointIsLostWhateverHappens) {
  for (uint32_t seed = 0; seed < 10; ++seed) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    const auto pick = [&](uint32_t end) { return static_cast<int>(random() % end); };
    const int count = 3 + pick(4);
    Party party(count);
    party.StartRound();
    std::set<int> players, playing;
    for (int player = 0; player < count; ++player) players.insert(player);
    playing = players;
    for (int frame = 0; frame < 300; ++frame) {
      for (int player : std::set(playing)) {
        if (pick(20) == 0) party.PostHand(player, pick(4000));
        const MatchPlayerRecord* const own = party.Player(player, player);
        if (own->place == 0 && own->amount != 0 && pick(1000) != 0) continue;
        if (own->place == 0) party.Post(player, GameOver());
        playing.erase(player);
      }
      if (frame % 50 == 49 && playing.size() > 2 && pick(3) != 0) {
        const int gone = *std::next(playing.begin(), pick(3));
        playing.erase(gone);
        players.erase(gone);
        party.Leave(gone);
      }
      for (int player : players) party.SetSlow(player, pick(3) == 0);
      party.Frame();
    }
    for (int player : players) party.SetSlow(player, false);
    party.Frames(4);
    int32_t sum = 0;
    std::set<int32_t> places;
    for (int player : players) {
      sum += party.Amount(player);
      places.insert(party.Place(player));
    }
    EXPECT_EQ(sum, count * MatchPlayerRecord::kStartAmount);
    if (playing.empty()) {
      EXPECT_EQ(places.size(), players.size());
      EXPECT_EQ(*places.begin(), 1);
    }
  }
}

TEST(Match, JunkOfWhoHasTheTurnFallsOnTheOthers) {
  for (const bool junk : {true, false}) {
    Party party(2, {.junk = junk});
    party.StartRound();
    const int turn = party.Use(0)->current_seat, other = 1 - turn;
    int fallen[2] = {};
    const auto play = [&](int from) {
      party.PostHand(from, 10, 1);
      for (int i = 0; i < 4; ++i) {
        party.Frame();
        for (int machine : {0, 1}) fallen[machine] += party.Use(machine)->junk_rows;
      }
    };
    play(other);
    EXPECT_EQ(fallen[0] + fallen[1], 0);
    play(turn);
    EXPECT_EQ(fallen[other], junk);
    EXPECT_EQ(fallen[turn], 0);
  }
}

TEST(Match, NobodyIsBuriedUnderJunkOrNumbers) {
  Party party(2);
  party.StartRound();
  const RefPtr<PlayerUpdate> claim = new PlayerUpdate;
  claim->subject = party.Player(0, 0)->player_id;
  claim->amount = MatchPlayerRecord::kStartAmount;
  claim->junk_rows = uint16_t{1000};
  claim->pending_amount = 1;
  claim->cards.push_back({CardValue::kTen, 1});
  for (int i = 0; i < 300; ++i) party.Post(0, claim);
  int fallen = 0;
  for (int i = 0; i < 4; ++i) {
    party.Frame();
    fallen = std::max<int>(fallen, party.Use(1)->junk_rows);
  }
  EXPECT_EQ(fallen, int{BoardBase::kTopRow} + 1) << "a field full";
  EXPECT_EQ(party.board(1)->labels.size(), 100u);
}

TEST(Match, PointsAreWorthMoreFromTimeToTime) {
  for (const int32_t speed : {0, 1, 2}) {
    GameConfig& config = *GetGameConfig();
    Vector<Be<uint32_t>>* const values[] = {&config.round_values_a, &config.round_values_b,
                                            &config.round_values_c};
    for (const uint32_t value : {1, 10}) values[speed]->push_back(value);
    TextSetStringTable(new StringTable);  // a party's end takes it along
    Party party(2, {.speed = speed});
    party.StartRound();
    EXPECT_EQ(party.Use(0)->round_value, 1);
    party.Frames(31 * 60);
    for (const int machine : {0, 1}) EXPECT_EQ(party.Use(machine)->round_value, 10);
    EXPECT_EQ(party.Use(1)->value_panel->texts[1].element->text.utf8(), "10");
  }
}

TEST(Match, PointsAreNotWorthMoreBeforeTheRoundBegins) {
  Party party(3);
  party.Frames(31 * 60);
  party.SetState(SessionState::kMatch);
  party.Use(1)->SetPlayState(PlayState::kReady);
  party.Leave(0);  // so another one leads now
  party.Frames(2);
  EXPECT_EQ(party.Use(1)->value_step, 0);
}

TEST(Match, OnlyTheMachineThatRunsItSaysHowItGoes) {
  Party party(3);
  party.StartRound();
  const RefPtr<PlayerUpdate> claim = new PlayerUpdate;
  claim->subject = party.Player(0, 2)->player_id;
  claim->amount = 1;
  party.Post(1, claim);
  party.Post(1, new RoundStartMessage);
  const RefPtr<PlayerTurnMessage> turn = new PlayerTurnMessage;
  turn->round_value = 1'000'000;
  party.Post(1, turn);
  party.PostHand(0, 1000);
  party.PostHand(1, -5000);
  party.Frames(4);
  EXPECT_EQ(party.Amount(2), 49'000);
  EXPECT_EQ(party.Amount(0), 52'000);
  EXPECT_EQ(party.Use(2)->round_value, party.Use(0)->round_value);
}

TEST(Match, HandsWithoutCardsCountToo) {
  Party party(2);
  party.StartRound();
  for (int i = 0; i < 100; ++i) party.Post(1, new HandScoredMessage(100));
  party.Frames(4);
  EXPECT_EQ(party.Amount(1), 60'000);
}

TEST(Match, NobodySpeaksForAnother) {
  Party party(2);
  party.StartRound();
  const RefPtr<HandScoredMessage> hand = new HandScoredMessage(100);
  for (int i = 0; i < 3; ++i) hand->cards.push_back({CardValue::kTen, 1});
  hand->player = party.Player(0, 0)->player_id;
  MemoryStream packet;
  hand->Serialize(&packet);
  party.Send(1, packet.data, packet.size);
  party.Frames(4);
  EXPECT_GT(party.Amount(1), party.Amount(0));
}

TEST(Match, NobodyGainsByBrokenPackets) {
  Party party(2);
  party.StartRound();
  const RefPtr<HandScoredMessage> hand = new HandScoredMessage(100);
  for (int i = 0; i < 5; ++i) hand->cards.push_back({CardValue::kTen, 1});
  MemoryStream packet;
  hand->Serialize(&packet);
  for (uint32_t i = 0; i < packet.size; ++i) {
    const uint8_t byte = std::exchange(packet.data[i], uint8_t{0xFF});
    party.Send(1, packet.data, packet.size);
    party.Send(1, packet.data, i);
    packet.data[i] = byte;
  }
  party.Frames(4);
  EXPECT_EQ(party.Amount(0) + party.Amount(1), 100'000);
}

}  // namespace
}  // namespace tavrin
