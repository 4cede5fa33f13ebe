#include <gtest/gtest.h>

#include <utility>

#include "game/board/match_messages.h"
#include "game/engine/memory_stream.h"
#include "tests/game/match/party.h"

// A match as its players see it, each at a machine of their own.
namespace tavrin {
namespace {

using console::SessionState;
using tests::Party;

RefPtr<NumberedMessage> GameOver() { return new TimerBoundObject(kPlayerOutMessage); }

TEST(Match, WhoMakesAHandIsPaidByAllOthers) {
  Party party(3);
  party.StartRound();
  for (int player = 0; player < 3; ++player) EXPECT_EQ(party.Amount(player), 50'000);
  party.PostHand(1, 100);
  party.Frames(4);
  EXPECT_EQ(party.Amount(1), 50'200);
  EXPECT_EQ(party.Amount(0), 49'900);
  EXPECT_EQ(party.Amount(2), 49'900);
  for (int machine = 0; machine < 3; ++machine) EXPECT_EQ(party.Player(machine, 1)->rank, 1);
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
  EXPECT_EQ(party.Amount(2), 150'000);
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
  party.Leave(1);
  party.Frames(3);
  EXPECT_EQ(party.Player(2, 2)->place, 1) << "the last one has won";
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

TEST(Match, PointsAreWorthMoreFromTimeToTime) {
  Party party(2);
  party.StartRound();
  const int32_t first = party.Use(0)->round_value;
  party.Frames(31 * 60);
  EXPECT_GT(party.Use(0)->round_value, first);
  EXPECT_EQ(party.Use(1)->round_value, party.Use(0)->round_value);
}

TEST(Match, OnlyTheMachineThatRunsItSaysHowItGoes) {
  Party party(3);
  party.StartRound();
  const RefPtr<PlayerUpdate> claim = new PlayerUpdate;
  claim->subject = party.Player(0, 2)->player_id;
  claim->value = 1;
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

TEST(Match, NobodyGainsByBrokenPackets) {
  Party party(2);
  party.StartRound();
  const RefPtr<HandScoredMessage> hand = new HandScoredMessage(100);
  for (int i = 0; i < 5; ++i) hand->cards.push_back({CardPair::kTen, 1});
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
