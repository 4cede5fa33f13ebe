#pragma once

#include <optional>

#include "game/board/play_board.h"

namespace tests {

// Plays like a person: looks for two neighbours that make a hand when they are swapped, or bring
// one nearer, moves there and presses the button. If there are none, it lets the stack rise.
class CardPlayer {
 public:
  explicit CardPlayer(const tavrin::PlayBoard* board) : board_(board) {}

  struct Input {
    uint16_t buttons = 0;
    float raise = 0;
  };
  // What it does in the next frame.
  Input Play();

 private:
  static constexpr int kRows = 12, kColumns = 5;
  struct Card {
    int rank = 0, suit = 0;  // 0 where no card lies still
  };
  struct Swap {
    int row, column;  // of the left card
  };

  void Look();
  std::optional<Swap> FindSwap();
  bool MakesHand(int row, int column) const;
  bool IsFree(int row, int column) const { return !board_->Cell(row, column); }
  int Nearest(int rank, int row, int column) const;

  const tavrin::PlayBoard* const board_;
  int frame_ = 0;
  Card cards_[kRows][kColumns];
};

}  // namespace tests
