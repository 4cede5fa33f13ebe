#include "game/board/hand_goal.h"

#include <algorithm>

namespace tavrin {
namespace {

// How many cards in a row follow a rule, counted from the hand's first or last card. If that card
// may have any rank or suit, only it counts.
template <class Follows>
uint32_t CountRun(const HandGoal* hand, bool from_end, Be<int32_t> CardValue::*what,
                  Follows follows) {
  const uint32_t size = hand->cards.size();
  if (size < 2) return 1;
  const auto card = [&](uint32_t i) -> const CardValue& {
    return hand->cards[from_end ? size - 1 - i : i];
  };
  const int32_t reference = card(0).*what;
  if (reference == 0) return 1;
  uint32_t count = 1;
  while (count < size && follows(card(count).*what - reference, static_cast<int32_t>(count)))
    ++count;
  return count;
}
constexpr auto kSame = [](int32_t difference, int32_t) { return difference == 0; };
constexpr auto kRising = [](int32_t difference, int32_t i) { return difference == i; };
constexpr auto kFalling = [](int32_t difference, int32_t i) { return difference == -i; };

uint32_t HandLeadingRankRun(const HandGoal* hand) {
  return CountRun(hand, false, &CardValue::rank, kSame);
}
uint32_t HandTrailingRankRun(const HandGoal* hand) {
  return CountRun(hand, true, &CardValue::rank, kSame);
}
uint32_t HandLeadingSuitRun(const HandGoal* hand) {
  return CountRun(hand, false, &CardValue::suit, kSame);
}
uint32_t HandAscendingRankRun(const HandGoal* hand) {
  return CountRun(hand, false, &CardValue::rank, kRising);
}
uint32_t HandDescendingRankRun(const HandGoal* hand) {
  return CountRun(hand, false, &CardValue::rank, kFalling);
}

bool ComesFirst(const CardValue& a, const CardValue& b) {
  return a.rank != b.rank ? a.rank > b.rank : a.suit < b.suit;
}
void SortHand(HandGoal* hand) {
  SortCards(hand->cards.begin(), hand->cards.end(), static_cast<int32_t>(hand->cards.size()));
}

void HandSetCards3(HandGoal* hand, const CardValue* a, const CardValue* b, const CardValue* c) {
  hand->cards.clear();
  for (const CardValue* card : {a, b, c}) hand->cards.push_back(*card);
  SortHand(hand);
}
void HandSetCards4(HandGoal* hand, const CardValue* a, const CardValue* b, const CardValue* c,
                   const CardValue* d) {
  hand->cards.clear();
  for (const CardValue* card : {a, b, c, d}) hand->cards.push_back(*card);
  SortHand(hand);
}
void HandSetCards5(HandGoal* hand, const CardValue* a, const CardValue* b, const CardValue* c,
                   const CardValue* d, const CardValue* e) {
  hand->cards.clear();
  for (const CardValue* card : {a, b, c, d, e}) hand->cards.push_back(*card);
  SortHand(hand);
}

bool Match(const CardValue* cards, const HandGoal& goal, Be<int32_t> CardValue::*what) {
  return std::equal(goal.cards.begin(), goal.cards.end(), cards,
                    [&](const CardValue& a, const CardValue& b) { return a.*what == b.*what; });
}
bool PairListsMatchFirst(const HandGoal* a, const HandGoal* b) {
  return a->cards.size() == b->cards.size() && Match(a->cards.begin(), *b, &CardValue::rank);
}
bool PairListsMatchSecond(const HandGoal* a, const HandGoal* b) {
  return a->cards.size() == b->cards.size() && Match(a->cards.begin(), *b, &CardValue::suit);
}

bool GoalCardsMatch(const HandGoal* hand, const HandGoal* goal) {
  return PairListsMatchFirst(hand, goal) || PairListsMatchSecond(hand, goal);
}

int32_t RankOf(uint32_t code) {
  return static_cast<int32_t>(code % CardValue::kRanks + CardValue::kTen);
}

void SetGoal(HandGoal* goal, HandGoalKind kind, std::initializer_list<CardValue> cards) {
  goal->kind = kind;
  goal->cards.clear();
  for (const CardValue& card : cards) goal->cards.push_back(card);
  SortHand(goal);
}

}  // namespace

void HandGoal::Classify() {
  const uint32_t size = cards.size();
  const uint32_t leading = HandLeadingRankRun(this), trailing = HandTrailingRankRun(this);
  const bool suited = HandLeadingSuitRun(this) == size;
  const bool in_order = std::max(HandAscendingRankRun(this), HandDescendingRankRun(this)) == size;
  kind = HandGoalKind::kNone;
  if (size == 5 && leading + trailing == 5 && leading >= 2 && trailing >= 2)
    kind = HandGoalKind::kFullHouse;
  if (leading == size) {
    if (size == 3) kind = HandGoalKind::kThree;
    if (size == 4) kind = HandGoalKind::kFour;
    if (size == 5) kind = HandGoalKind::kFive;
  }
  if (suited) kind = HandGoalKind::kFlush;
  if (in_order) kind = suited ? HandGoalKind::kStraightFlush : HandGoalKind::kStraight;
}

void SortCards(CardValue* first, CardValue* last, int32_t) { std::sort(first, last, ComesFirst); }

bool CardsMeetGoal(const CardValue* cards, const HandGoal& goal) {
  return Match(cards, goal, &CardValue::rank) || Match(cards, goal, &CardValue::suit);
}

void HandGoal::SetThreeOfAKind(uint32_t, uint32_t code) {
  const CardValue card{RankOf(code), 0};
  SetGoal(this, HandGoalKind::kThree, {card, card, card});
}

void HandGoal::SetFourOrFive(uint32_t selector, uint32_t code) {
  const CardValue card{RankOf(code), 0};
  if (selector % 2)
    SetGoal(this, HandGoalKind::kFour, {card, card, card, card});
  else
    SetGoal(this, HandGoalKind::kFive, {card, card, card, card, card});
}

void HandGoal::SetFlushStraightOrFullHouse(uint32_t selector, uint32_t first_code,
                                           uint32_t second_code) {
  if (selector % 3 == 0) {
    const CardValue card{0, static_cast<int32_t>(first_code % CardValue::kSuits + 1)};
    SetGoal(this, HandGoalKind::kFlush, {card, card, card, card, card});
  } else if (selector % 3 == 1) {
    SetGoal(this, HandGoalKind::kStraight,
            {{CardValue::kAce, 0},
             {CardValue::kKing, 0},
             {CardValue::kQueen, 0},
             {CardValue::kJack, 0},
             {CardValue::kTen, 0}});
  } else {
    const CardValue three{RankOf(first_code), 0}, two{RankOf(second_code), 0};
    SetGoal(this, HandGoalKind::kFullHouse, {three, three, three, two, two});
  }
}

GUEST_ALIAS(0x820FE488, ClassifyHand, HandGoal::Classify);
GUEST_FUNCTION(0x820FE050, HandLeadingRankRun);
GUEST_FUNCTION(0x820FE120, HandTrailingRankRun);
GUEST_FUNCTION(0x820FE200, HandLeadingSuitRun);
GUEST_FUNCTION(0x820FE2D8, HandAscendingRankRun);
GUEST_FUNCTION(0x820FE3B0, HandDescendingRankRun);
GUEST_FUNCTION(0x820FF100, HandSetCards3);
GUEST_FUNCTION(0x820FF1D0, HandSetCards4);
GUEST_FUNCTION(0x820FF2B0, HandSetCards5);
GUEST_ALIAS(0x820FF3A0, MakeTargetThreeOfAKind, HandGoal::SetThreeOfAKind);
GUEST_ALIAS(0x820FF400, MakeTargetFourOrFive, HandGoal::SetFourOrFive);
GUEST_ALIAS(0x820FF490, MakeTargetFlushStraightOrFullHouse, HandGoal::SetFlushStraightOrFullHouse);
GUEST_ALIAS(0x820FEE40, SortCardPairs, SortCards);
GUEST_ALIAS(0x820FDF80, VectorCount8, Vector<CardValue>::size);
GUEST_ALIAS(0x820FF030, CardPairVectorPushBack, Vector<CardValue>::push_back);
GUEST_FUNCTION(0x8212B538, PairListsMatchFirst);
GUEST_FUNCTION(0x8212B618, PairListsMatchSecond);
GUEST_FUNCTION(0x8212C648, GoalCardsMatch);

}  // namespace tavrin
