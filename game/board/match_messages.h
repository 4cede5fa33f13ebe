#pragma once

#include "game/board/hand_goal.h"
#include "game/engine/numbered_message.h"
#include "game/profile/stat_table.h"

// The messages that the players of a match send each other.
namespace tavrin {

// Starts a round.
struct RoundStartMessage : Extends<RoundStartMessage, MatchMessage> {
  static constexpr uint16_t kClassNumber = 1;

  RoundStartMessage();
  void SerializeFields(Archive* archive);

  Be<int32_t> start_time;  // +72: seconds since 1970
};
GUEST_SIZE(RoundStartMessage, 80);

// That its sender is out: a MatchMessage of this class says no more.
inline constexpr uint16_t kPlayerOutMessage = 2;
void PostPlayerOut();

// Its sender has made a hand.
struct HandScoredMessage : Extends<HandScoredMessage, MatchMessage> {
  static constexpr uint16_t kClassNumber = 5;

  explicit HandScoredMessage(int32_t points = 0);
  void SerializeFields(Archive* archive);

  Be<int32_t> points;        // +72
  Vector<CardValue> cards;   // +76: in the order of their line
  Be<uint16_t> chain_level;  // +92
  Be<uint16_t> junk_rows;    // +94: rows of junk for the others
};
GUEST_SIZE(HandScoredMessage, 96);

// What a player has now, and the place. Only the machine that runs the match sends it.
struct PlayerUpdate : Extends<PlayerUpdate, MatchMessage> {
  static constexpr uint16_t kClassNumber = 6;
  static constexpr uint16_t kNoRank = 0x7FFF;

  PlayerUpdate();
  void SerializeFields(Archive* archive);

  Be<int32_t> amount;            // +72
  Be<int32_t> pending_amount;    // +76: how much of that was won since the last update
  Vector<CardValue> cards;       // +80: of the hand made in this frame, if any
  Be<uint16_t> chain_level = 1;  // +96
  Be<uint64_t> subject;          // +104: the player it is about
  Be<uint16_t> place;            // +112: where the player finished; 0 until then
  Be<uint16_t> rank = kNoRank;   // +114
  Be<uint16_t> junk_rows;        // +116
};
GUEST_SIZE(PlayerUpdate, 120);

// Whose turn it is, and what a point is worth.
struct PlayerTurnMessage : Extends<PlayerTurnMessage, MatchMessage> {
  static constexpr uint16_t kClassNumber = 7;

  PlayerTurnMessage();
  void SerializeFields(Archive* archive);

  Be<int32_t> match_state = 1;  // +72
  Be<int32_t> player_index;     // +76
  Be<int32_t> round_value = 1;  // +80
};
GUEST_SIZE(PlayerTurnMessage, 88);

// The statistics of a player who has finished.
struct PlayerStatsRecord : Extends<PlayerStatsRecord, MatchMessage> {
  static constexpr uint16_t kClassNumber = 9;
  static constexpr uint32_t kShownCount = 55;  // rows of the pages that compare players

  PlayerStatsRecord();
  void SerializeFields(Archive* archive);

  Be<uint64_t> subject;  // +72: the player they are about
  StatTable statistics;  // +80
  Be<uint16_t> place;    // +304
};
GUEST_SIZE(PlayerStatsRecord, 312);

// Which phase of the match its sender has reached.
struct SessionStateMessage : Extends<SessionStateMessage, MatchMessage> {
  static constexpr uint16_t kClassNumber = 10;

  SessionStateMessage();
  void SerializeFields(Archive* archive);

  Be<int32_t> state;  // +72
};
GUEST_SIZE(SessionStateMessage, 80);

}  // namespace tavrin
