#pragma once

#include "game/core/types.h"
#include "game/core/vector.h"

namespace tavrin {

// The value of a card. In a goal, 0 stands for any rank or suit.
struct CardValue {
  static constexpr int32_t kTen = 10, kJack = 11, kQueen = 12, kKing = 13, kAce = 14;
  static constexpr int32_t kSpecial = 15;  // takes part in no hand and has no suit
  static constexpr int32_t kRanks = 5, kSuits = 4;
  // Outside the board a card is a code: the suits of the tens first, then of the jacks, up to the
  // aces, and then the special card.
  static constexpr uint8_t kSpecialCode = kRanks * kSuits;

  Be<int32_t> rank, suit;
};
GUEST_SIZE(CardValue, 8);

enum class HandGoalKind : int32_t {
  kNone = -1,
  kThree,
  kFullHouse,
  kFour,
  kFive,
  kFlush,
  kStraight,
  kStraightFlush
};

// Cards that lie in a line, or that the player is asked for. A goal's are sorted: higher ranks
// first, and lower suits first among equal ranks.
struct HandGoal {
  Be<HandGoalKind> kind;
  Vector<CardValue> cards;  // +4

  // Finds out which hand the cards make in the order in which they lie.
  void Classify();

  // Goals of three difficulties. Codes and selectors are random numbers.
  void SetThreeOfAKind(uint32_t selector, uint32_t code);
  void SetFourOrFive(uint32_t selector, uint32_t code);
  void SetFlushStraightOrFullHouse(uint32_t selector, uint32_t code, uint32_t second_code);
};
GUEST_SIZE(HandGoal, 20);

void SortCards(CardValue* first, CardValue* last, int32_t budget);
// Whether as many cards as a goal has all its ranks, or else all its suits. Both must be sorted.
bool CardsMeetGoal(const CardValue* cards, const HandGoal& goal);

}  // namespace tavrin
