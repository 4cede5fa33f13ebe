#pragma once

#include "game/board/card.h"

namespace tavrin {

// The kinds of hands, in the order that the tables of points, effects and statistics have. A flush
// of ten or more cards counts as a straight flush.
enum class HandKind : int32_t {
  kThree = 1,  // of a rank, side by side
  kFullHouse,  // three of a rank beside two of another, either way round
  kFour,
  kFive,      // or more of a rank
  kStraight,  // from the ten to the ace, or down
  kFlush,     // five of a suit
  kFlushOf6,
  kFlushOf7,
  kFlushOf8,
  kFlushOf9,
  kStraightFlush,
};

// The cards of a row or a column that can be part of a hand now. All others have no rank and suit.
class CardLine {
 public:
  static constexpr uint32_t kMostCells = 64;

  // Takes every cell that lies `stride` after the one before.
  CardLine(const Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride);

  uint32_t size() const { return size_; }
  CardValue operator[](uint32_t i) const { return {ranks_[i], suits_[i]}; }

  // How many cards from a position on have the same rank or suit, or ranks in order. At least 1.
  uint32_t RankRun(uint32_t from) const { return Run(ranks_, from, 0); }
  uint32_t SuitRun(uint32_t from) const { return Run(suits_, from, 0); }
  uint32_t RisingRun(uint32_t from) const { return Run(ranks_, from, 1); }
  uint32_t FallingRun(uint32_t from) const { return Run(ranks_, from, -1); }

 private:
  uint32_t Run(const int8_t* values, uint32_t from, int step) const {
    uint32_t end = from + 1;
    if (from < size_ && values[from])
      while (end < size_ && values[end] && values[end] == values[end - 1] + step) ++end;
    return end - from;
  }

  uint32_t size_;
  int8_t ranks_[kMostCells], suits_[kMostCells];
};

struct FoundHand {
  HandKind kind;
  uint32_t first, size;  // cells of the line
};

// The hands of a line, the strongest kind first. A card belongs to one of them, but a straight may
// end in the first card of a straight flush.
class FoundHands {
 public:
  explicit FoundHands(const CardLine& line);

  const FoundHand* begin() const { return hands_; }
  const FoundHand* end() const { return hands_ + count_; }

 private:
  struct Runs;

  void Add(HandKind kind, uint32_t first, uint32_t size) { hands_[count_++] = {kind, first, size}; }

  uint32_t count_ = 0;
  FoundHand hands_[CardLine::kMostCells / 3 + CardLine::kMostCells / 5];
};

}  // namespace tavrin
