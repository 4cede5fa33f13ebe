#include "game/board/hand_scoring.h"

#include <algorithm>
#include <cmath>

#include "game/board/board_effects.h"
#include "game/board/goal.h"
#include "game/board/match_messages.h"
#include "game/board/score_numbers.h"
#include "game/engine/event_listener.h"
#include "game/profile/achievements.h"
#include "game/render/camera.h"
#include "game/scene/game_object.h"

namespace tavrin {
namespace {

constexpr title::Global<Be<int32_t>> kHandPoints{0x8200BFD8};  // by kind
constexpr uint32_t kChainPoints = 100;                         // for each level, from the second on
constexpr title::Float kEffectDistance{0x8200CF50};

struct ChainAward {
  uint32_t level;  // exactly
  Award award;
};
constexpr ChainAward kChainAwards[] = {
    {3, kAwardChainOf3}, {5, kAwardChainOf5}, {7, kAwardChainOf7}, {24, kAwardChainOf24}};

// Awards are only given in normal games, and not for watching one.
bool MayAward(PlayBoard* board) { return board->mode == BoardMode::kNormal && !board->IsReplay(); }

void SpawnHandEffect(PlayBoard* board, HandKind kind, Float3 position, int32_t points) {
  constexpr uint32_t kPlaces[PlayBoard::kHandKinds] = {0, 1, 2, 3, 9, 4, 5, 6, 7, 8, 10};
  if (kind < HandKind::kThree || kind > HandKind::kStraightFlush) return;
  const auto& definition = board->hand_effects[kPlaces[static_cast<int32_t>(kind) - 1]];
  if (!definition) return;
  if (const auto effect = SpawnObject<GameObject>(definition.get(), position))
    ShowAsChips(board, points, effect.get());
}

void CountChain(PlayBoard* board, uint32_t level, double start) {
  board->best_chain = std::max<uint32_t>(board->best_chain, level);
  if (board->slow_time > start) {
    board->best_slowed_chain = std::max<uint32_t>(board->best_slowed_chain, level);
    board->statistics.RaiseTo(kStatBestSlowedChain, board->best_slowed_chain);
  }
  board->statistics.RaiseTo(kStatBestChain, level);
  board->statistics.Add(kStatFirstChain + std::min(level, 21u) - 2, 1);
  if (MayAward(board))
    for (const ChainAward& each : kChainAwards)
      if (each.level == level) AwardAchievementAsync(each.award);
}

// Every second level of a chain sends junk to the others: the third, the fifth and so on.
bool SendsJunk(uint32_t level) { return level >= 3 && level % 2; }

void ShowChain(PlayBoard* board, uint32_t level, Float3 centre, double start) {
  board->AnnounceChain(level, centre, board->slow_time > start);
  ShowChainPopup(board, level);
  if (SendsJunk(level)) {
    if (board->mode == BoardMode::kVersus) ++board->junk_rows;
    if (board->mode == BoardMode::kMatch && is_local_players_turn && is_local_players_turn())
      board->SpawnScoreEffect(centre);
  }
  auto& counts = board->chain_counts;
  while (counts.size() <= level - 2) counts.push_back(0);
  ++counts[level - 2];
}

// Each of two players at one console has cues of their own.
void PlayHandCues(const PlayBoard* board, bool in_chain) {
  const bool versus = board->mode == BoardMode::kVersus;
  const uint32_t player = board->Player();
  PlayEffect(versus ? board->player_hand_cues[player] : board->hand_cue);
  if (in_chain) PlayEffect(versus ? board->player_chain_cues[player] : board->chain_cue);
}

bool HasAllKinds(StatTable* statistics) {
  const Be<uint32_t>* const kinds = &(*statistics)[kStatFirstHandKind];
  return std::count(kinds, kinds + PlayBoard::kHandKinds, 0u) == 0;
}

// The cards of a hand on the field, each `stride` cells after the one before.
struct HandCards {
  Ptr<BoardPiece>* first;
  uint32_t size;
  int32_t stride;

  Card* operator[](uint32_t i) const {
    return static_cast<Card*>(first[static_cast<int32_t>(i) * stride].get());
  }
  Float3 Centre() const {
    Float3 sum;
    for (uint32_t i = 0; i < size; ++i) sum = sum + (*this)[i]->GetPosition();
    return sum * (1 / static_cast<float>(size));
  }
  // Where several chains meet in a hand, it carries on the longest one.
  uint32_t ChainLevel() const {
    uint32_t level = 1;
    for (uint32_t i = 0; i < size; ++i) level = std::max<uint32_t>(level, (*this)[i]->chain_level);
    return level;
  }
  // When the earliest of those chains began.
  double ChainStart() const {
    double start = BoardPiece::kNoDeadline;
    for (uint32_t i = 0; i < size; ++i) start = std::min<double>(start, (*this)[i]->chain_time);
    return start;
  }
};

void NoteLine(PlayBoard* board, const HandCards& cards) {
  const auto first = static_cast<int32_t>(cards.first - board->rows[0].cells);
  const int32_t end = first + static_cast<int32_t>(cards.size) * cards.stride;
  board->hand_lines.push_back({static_cast<uint8_t>(first), static_cast<uint8_t>(end),
                               static_cast<uint8_t>(cards.stride), 0});
}

void CountHand(StatTable* statistics, HandKind kind, const HandCards& cards) {
  ++(*statistics)[kStatFirstHandKind + static_cast<int32_t>(kind) - 1];
  ++(*statistics)[kStatHands];
  for (uint32_t i = 0; i < cards.size; ++i)
    if (!cards[i]->IsVanishing()) ++(*statistics)[kStatCards];
}

// Tells the other players of a match.
void TellOthers(const PlayBoard* board, const HandCards& cards, uint32_t level, int32_t points) {
  const RefPtr<HandScoredMessage> message = new HandScoredMessage(points);
  if (!message) return;
  for (uint32_t i = 0; i < cards.size; ++i) message->cards.push_back(cards[i]->value);
  message->chain_level = static_cast<uint16_t>(level);
  message->junk_rows = board->mode == BoardMode::kMatch && SendsJunk(level);
  PostToListener(message.get());
}

// In a match, points come from the other players, whose panels show them.
void ShowPoints(PlayBoard* board, Float3 centre, int32_t points, int32_t chain_points) {
  if (board->mode == BoardMode::kMatch || !board->stage_camera) return;
  const Float3 place = ProjectToScreen(*board->stage_camera, centre);
  AddScoreNumber(board, points, place);
  if (chain_points) AddScoreNumber(board, chain_points, place);
}

void ScoreHand(PlayBoard* board, HandKind kind, Ptr<BoardPiece>* cells, uint32_t size,
               int32_t stride) {
  if (board->rows.empty() || size == 0) return;
  const HandCards cards{cells, size, stride};
  const Float3 centre = cards.Centre();
  const uint32_t level = cards.ChainLevel();
  const double start = cards.ChainStart();
  const bool in_chain = level >= 2;
  const int32_t points = kHandPoints[static_cast<int32_t>(kind)] * board->multiplier;
  const int32_t chain_points =
      in_chain ? static_cast<int32_t>(level * kChainPoints) * board->multiplier : 0;
  const int32_t total = points + chain_points;

  NoteLine(board, cards);
  CountHand(&board->statistics, kind, cards);
  if (in_chain) CountChain(board, level, start);
  TellOthers(board, cards, level, total);
  for (uint32_t i = 0; i < size; ++i) {
    board->marked.push_back(cards[i]);
    cards[i]->SetChain(level, 0, start);
  }

  SpawnHandEffect(board, kind, centre + Float3{0, 0, kEffectDistance}, total);
  if (in_chain) ShowChain(board, level, centre, start);
  ShowPoints(board, centre, points, chain_points);
  board->SetScore(board->score + total);
  PlayHandCues(board, in_chain);
  if (MayAward(board) && HasAllKinds(&board->statistics)) AwardAchievementAsync(kAwardAllHands);
}

// Ends the goal if the cards from this position on are the hand that it asks for.
void CheckGoal(PlayBoard* board, const CardLine& line, uint32_t from, Ptr<BoardPiece>* cells,
               uint32_t stride) {
  constexpr uint32_t kMostCards = 9;
  const uint32_t size = board->goal.cards.size();
  if (size == 0 || size > kMostCards || line.size() - from < size) return;
  CardValue cards[kMostCards];
  for (uint32_t i = 0; i < size; ++i) {
    cards[i] = line[from + i];
    if (cards[i].rank == 0) return;
  }
  SortCards(cards, cards + size, static_cast<int32_t>(size));
  if (!CardsMeetGoal(cards, board->goal)) return;
  HandGoal hand;  // in the order of the line, as mixed cards are no hand
  for (uint32_t i = 0; i < size; ++i) hand.cards.push_back(line[from + i]);
  hand.Classify();
  if (hand.kind == HandGoalKind::kNone) return;

  for (uint32_t i = 0; i < size; ++i) board->marked.push_back(cells[(from + i) * stride]);
  PlayBoardGoalCompleted(board);
  PlayBoardSpawnGoalEffect(board);
  ++board->statistics[kStatGoalsMet];
  if (!board->IsReplay()) AwardAchievementAsync(kAwardGoal);
}
void CheckGoalAt(PlayBoard* board, Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  CheckGoal(board, CardLine(cells, count, stride), 0, cells, stride);
}

struct CellPlace {
  int32_t row, column;
};
CellPlace PlaceOf(int32_t index) {
  constexpr int32_t kColumns = BoardRow::kColumns;
  return {index / kColumns, index % kColumns};
}
bool AreClose(int32_t a, int32_t b) {
  const CellPlace p = PlaceOf(a), q = PlaceOf(b);
  return std::abs(p.row - q.row) + std::abs(p.column - q.column) <= 1;
}
uint32_t CellCount(const HandLine& line) {
  return line.stride == 0 ? 0 : (line.end - line.first) / line.stride;
}

// Whether the shorter hand (the second, if they are equal) ends at or beside a card of the other.
// If so, the cards of both show it.
bool HandLinesTouch(PlayBoard* board, const HandLine* a, const HandLine* b) {
  if (CellCount(*a) < CellCount(*b)) std::swap(a, b);
  if (a->stride == 0 || b->stride == 0) return false;
  const int32_t first = b->first, last = b->end - b->stride;
  bool touch = false;
  for (int32_t cell = a->first; cell < a->end && !touch; cell += a->stride)
    touch = AreClose(cell, first) || AreClose(cell, last);
  if (!touch || !board->linked_card_effect) return touch;
  for (const HandLine* line : {a, b}) {
    for (int32_t cell = line->first; cell < line->end; cell += line->stride) {
      const CellPlace place = PlaceOf(cell);
      PlayEffect(board->linked_card_effect, board->CellPosition(place.row, place.column));
    }
  }
  return true;
}

}  // namespace

void DetectHandsInLine(PlayBoard* board, Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  const CardLine line(cells, count, stride);
  for (uint32_t i = 0; i < line.size() && !board->goal.cards.empty(); ++i)
    CheckGoal(board, line, i, cells, stride);
  for (const FoundHand& hand : FoundHands(line))
    ScoreHand(board, hand.kind, cells + size_t{hand.first} * stride, hand.size,
              static_cast<int32_t>(stride));
}

void ScoreLinkedHands(PlayBoard* board) {
  constexpr title::Float kScreenCentreX{0x8200CE90};
  constexpr int32_t kPointsPerCard = 25;
  auto& lines = board->hand_lines;
  uint32_t cards = 0;
  for (uint32_t i = 0; i < lines.size(); ++i)
    for (uint32_t j = i + 1; j < lines.size(); ++j)
      if (HandLinesTouch(board, &lines[i], &lines[j]))
        cards += CellCount(lines[i]) + CellCount(lines[j]);
  if (!lines.empty()) lines.clear();
  if (cards == 0) return;
  board->statistics.Add(kStatLinkedHands, 1);
  const int32_t bonus = board->multiplier * static_cast<int32_t>(cards) * kPointsPerCard;
  AddScoreNumber(board, bonus, {kScreenCentreX, 0.5f, 0});
  board->SetScore(board->score + bonus);
  PlayEffect(board->linked_hands_effect);
}

GUEST_FUNCTION(0x82134470, DetectHandsInLine);
GUEST_FUNCTION(0x82133B40, ScoreHand);
GUEST_FUNCTION(0x82133728, SpawnHandEffect);
GUEST_ALIAS(0x82133940, CheckTargetHandAt, CheckGoalAt);
GUEST_FUNCTION(0x82133340, ScoreLinkedHands);
GUEST_FUNCTION(0x82132FF8, HandLinesTouch);

}  // namespace tavrin
