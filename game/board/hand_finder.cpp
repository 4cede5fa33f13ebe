#include "game/board/hand_finder.h"

#include <algorithm>

#include "game/board/play_board_slots.h"

namespace tavrin {

CardLine::CardLine(const Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride)
    : size_(std::min(count, kMostCells)) {
  for (uint32_t i = 0; i < size_; ++i) {
    BoardPiece* const piece = cells[size_t{i} * stride];
    const bool can_match = piece && piece->CanMatch();
    const CardValue value = can_match ? static_cast<Card*>(piece)->value : CardValue{0, 0};
    ranks_[i] = static_cast<int8_t>(value.rank);
    suits_[i] = static_cast<int8_t>(value.suit);
  }
}

// How many cards from each position on belong together; 0 for a card that a hand has used.
struct FoundHands::Runs {
  uint8_t lengths[CardLine::kMostCells];

  uint8_t operator[](uint32_t position) const { return lengths[position]; }
  bool AreFree(uint32_t first, uint32_t size) const {
    return std::find(lengths + first, lengths + first + size, 0) == lengths + first + size;
  }
  void Use(const FoundHand& hand) { std::fill_n(lengths + hand.first, hand.size, 0); }
};

FoundHands::FoundHands(const CardLine& line) {
  const uint32_t count = line.size();
  Runs ranks, suits, straights;
  for (uint32_t i = 0; i < count; ++i) {
    ranks.lengths[i] = static_cast<uint8_t>(line.RankRun(i));
    suits.lengths[i] = static_cast<uint8_t>(line.SuitRun(i));
    straights.lengths[i] = static_cast<uint8_t>(std::max(line.RisingRun(i), line.FallingRun(i)));
  }

  // Goes along the line. A hand that is found uses up its cards for the given kinds of runs.
  const auto scan = [&](auto find, std::initializer_list<Runs*> used) {
    for (uint32_t i = 0; i < count;) {
      const uint32_t before = count_;
      find(i);
      if (count_ == before) {
        ++i;
        continue;
      }
      const FoundHand& hand = hands_[count_ - 1];
      for (Runs* runs : used) runs->Use(hand);
      i += hand.size;
    }
  };
  scan(
      [&](uint32_t i) {
        const uint32_t size = std::min(straights[i], suits[i]);
        if (size >= 5) Add(HandKind::kStraightFlush, i, size);
      },
      {&ranks, &suits, &straights});
  scan(
      [&](uint32_t i) {
        if (straights[i] >= 5) Add(HandKind::kStraight, i, straights[i]);
      },
      {&ranks, &suits, &straights});
  scan(
      [&](uint32_t i) {
        const uint32_t size = suits[i];
        if (size < 6 || !suits.AreFree(i, size)) return;
        constexpr auto kLongest = static_cast<uint32_t>(HandKind::kStraightFlush);
        Add(static_cast<HandKind>(std::min(size + 1, kLongest)), i, size);
      },
      {&ranks, &suits});
  scan(
      [&](uint32_t i) {
        if (ranks[i] >= 5 && ranks.AreFree(i, ranks[i])) Add(HandKind::kFive, i, ranks[i]);
      },
      {&ranks, &suits});
  scan(
      [&](uint32_t i) {
        if (suits[i] == 5 && suits.AreFree(i, 5)) Add(HandKind::kFlush, i, 5);
      },
      {&ranks, &suits});
  scan(
      [&](uint32_t i) {
        if (ranks[i] == 4 && ranks.AreFree(i, 4)) Add(HandKind::kFour, i, 4);
      },
      {&ranks});
  scan(
      [&](uint32_t i) {
        const uint32_t size = ranks[i], second_size = 5 - size;
        const bool is_full_house = (size == 2 || size == 3) && i + 5 <= count &&
                                   ranks[i + size] == second_size && ranks.AreFree(i, 5);
        if (is_full_house)
          Add(HandKind::kFullHouse, i, 5);
        else if (size == 3 && ranks.AreFree(i, 3))
          Add(HandKind::kThree, i, 3);
      },
      {&ranks});
}

namespace {

// Each measures from the first cell of a line.
uint32_t FindRankRun(const Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  return CardLine(cells, count, stride).RankRun(0);
}
uint32_t FindSuitRun(const Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  return CardLine(cells, count, stride).SuitRun(0);
}
uint32_t FindStraightRunUp(const Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  return CardLine(cells, count, stride).RisingRun(0);
}
uint32_t FindStraightRunDown(const Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  return CardLine(cells, count, stride).FallingRun(0);
}

// Whether the whole line is a straight. A single card counts as one.
bool IsFullStraightUp(const Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  return *cells && (*cells)->CanMatch() &&
         FindStraightRunUp(cells, count, stride) == std::max(count, 1u);
}
bool IsFullStraightDown(const Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  return *cells && (*cells)->CanMatch() &&
         FindStraightRunDown(cells, count, stride) == std::max(count, 1u);
}

// Whether the field's cards could still make a hand if they were moved along their rows. A row that
// is only partly filled also counts, except for the lowest.
uint32_t HandStillPossible(PlayBoard* board) {
  constexpr uint32_t kMostRows = 15;
  const uint32_t rows = std::min(board->rows.size(), kMostRows);
  uint8_t ranks[kMostRows][CardValue::kRanks] = {}, suits[kMostRows][CardValue::kSuits] = {};
  for (uint32_t row = 1; row < rows; ++row) {
    uint32_t empty = 0;
    for (const auto& cell : board->rows[row].cells) {
      if (!cell) {
        ++empty;
        continue;
      }
      const CardValue& value = static_cast<Card*>(cell.get())->value;
      if (value.rank == CardValue::kSpecial) continue;
      ++ranks[row][value.rank - CardValue::kTen];
      ++suits[row][value.suit - 1];
    }
    if (row > 1 && empty != 0 && empty != BoardRow::kColumns) return true;
  }
  const auto has_all_ranks = [&](uint32_t row) {
    return std::all_of(ranks[row], std::end(ranks[row]), [](uint8_t count) { return count > 0; });
  };
  for (int rank = 0; rank < CardValue::kRanks; ++rank) {
    uint32_t in_a_row = 0;
    for (uint32_t row = 1; row < rows; ++row) {
      in_a_row = ranks[row][rank] ? in_a_row + 1 : 0;
      if (in_a_row == 3 || ranks[row][rank] >= 3) return true;
    }
  }
  for (uint32_t row = 1; row < rows; ++row) {
    if (has_all_ranks(row)) return true;
    if (row + 5 >= rows) continue;
    bool rising = true, falling = true, suited[CardValue::kSuits] = {true, true, true, true};
    for (uint32_t i = 0; i < 5; ++i) {
      rising &= ranks[row + i][i] > 0;
      falling &= ranks[row + i][4 - i] > 0;
      for (int suit = 0; suit < CardValue::kSuits; ++suit) suited[suit] &= suits[row + i][suit] > 0;
    }
    if (rising || falling || std::any_of(suited, std::end(suited), [](bool each) { return each; }))
      return true;
  }
  return false;
}

}  // namespace

// Changes cards of a new row until none of them completes a hand.
void BreakFirstRowHands(PlayBoard* board) {
  constexpr uint32_t kColumns = BoardRow::kColumns;
  if (board->rows.empty()) return;
  Ptr<BoardPiece>* const cells = board->rows[0].cells;
  bool changed = false;
  const auto change = [&](uint32_t column, void (Card::*cycle)()) {
    (static_cast<Card*>(cells[column].get())->*cycle)();
    changed = true;
  };
  const auto is_straight = [&](uint32_t column, uint32_t stride) {
    return IsFullStraightDown(cells + column, 4, stride) ||
           IsFullStraightUp(cells + column, 4, stride);
  };
  for (uint32_t i = 0; i < 2; ++i)
    if (FindSuitRun(cells + i, kColumns - i, 1) >= 4) change(i + 3, &Card::CycleSuit);
  for (uint32_t i = 0; i < kColumns; ++i)
    if (FindSuitRun(cells + i, 5, kColumns) >= 4) change(i, &Card::CycleSuit);
  for (uint32_t i = 0; i < 3; ++i)
    if (FindRankRun(cells + i, 3, 1) == 3) change(i + 2, &Card::CycleRank);
  for (uint32_t i = 0; i < kColumns; ++i)
    if (FindRankRun(cells + i, 3, kColumns) == 3) change(i, &Card::CycleRank);
  for (uint32_t i = 0; i < 2; ++i)
    if (is_straight(i, 1)) change(i + 3, &Card::CycleRank);
  for (uint32_t i = 0; i < kColumns; ++i)
    if (is_straight(i, kColumns)) change(i, &Card::CycleRank);
  if (changed) board->OnRowInserted();
}

GUEST_FUNCTION(0x8212B0D8, FindRankRun);
GUEST_FUNCTION(0x8212B1A0, FindSuitRun);
GUEST_FUNCTION(0x8212B2B0, FindStraightRunUp);
GUEST_FUNCTION(0x8212B378, FindStraightRunDown);
GUEST_FUNCTION(0x8212AF38, IsFullStraightUp);
GUEST_FUNCTION(0x8212B008, IsFullStraightDown);
GUEST_FUNCTION(0x8212B700, BreakFirstRowHands);
GUEST_FUNCTION(0x8212BE18, HandStillPossible);

}  // namespace tavrin
