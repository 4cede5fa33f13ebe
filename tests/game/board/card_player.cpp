#include "tests/game/board/card_player.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "game/board/card.h"
#include "game/input/pad_state.h"

namespace tests {
namespace {

constexpr int kComfortable = 6;  // rows

}  // namespace

using namespace tavrin;

void CardPlayer::Look() {
  for (int row = 0; row < kRows; ++row) {
    for (int column = 0; column < kColumns; ++column) {
      auto* const card = static_cast<tavrin::Card*>(board_->Cell(row, column).get());
      cards_[row][column] = {};
      if (row > 0 && card && card->CanMatch())
        cards_[row][column] = {card->value.rank, card->value.suit};
    }
  }
}

// Whether the card there is one of three of its rank, or part of a flush or a straight.
bool CardPlayer::MakesHand(int row, int column) const {
  const Card& card = cards_[row][column];
  const auto run = [&](int row_step, int column_step, auto fits) {
    int count = 1;
    for (const int sign : {-1, 1}) {
      for (int i = 1;; ++i) {
        const int r = row + sign * i * row_step, c = column + sign * i * column_step;
        if (r < 1 || r >= kRows || c < 0 || c >= kColumns) break;
        if (cards_[r][c].rank == 0 || !fits(cards_[r][c], sign * i)) break;
        ++count;
      }
    }
    return count;
  };
  for (const auto& [row_step, column_step] : {std::pair{0, 1}, std::pair{1, 0}}) {
    const auto same_rank = [&](const Card& other, int) { return other.rank == card.rank; };
    const auto same_suit = [&](const Card& other, int) { return other.suit == card.suit; };
    const auto rising = [&](const Card& other, int i) { return other.rank == card.rank + i; };
    const auto falling = [&](const Card& other, int i) { return other.rank == card.rank - i; };
    if (run(row_step, column_step, same_rank) >= 3 || run(row_step, column_step, same_suit) >= 5 ||
        run(row_step, column_step, rising) >= 5 || run(row_step, column_step, falling) >= 5)
      return true;
  }
  return false;
}

std::optional<CardPlayer::Swap> CardPlayer::FindSwap() {
  std::optional<Swap> best;
  int least = 1000;
  const auto consider = [&](Swap swap, int swaps) {
    if (cards_[swap.row][swap.column].rank == 0 || cards_[swap.row][swap.column + 1].rank == 0 ||
        swap.row > BoardBase::kHighestCursor)
      return;
    const int way =
        std::abs(swap.row - board_->cursor_row) + std::abs(swap.column - board_->cursor_column);
    if (swaps * 4 + way >= least) return;
    least = swaps * 4 + way;
    best = swap;
  };
  // First choice: a swap that makes a hand at once.
  for (int row = 1; row < kRows; ++row) {
    for (int column = 0; column + 1 < kColumns; ++column) {
      Card &left = cards_[row][column], &right = cards_[row][column + 1];
      if (left.rank == 0 || right.rank == 0) continue;
      std::swap(left, right);
      if (MakesHand(row, column) || MakesHand(row, column + 1)) consider({row, column}, 1);
      std::swap(left, right);
    }
  }
  if (best) return best;
  // Or one that moves the top card of a high column to a lower one.
  for (int row = BoardBase::kHighestCursor; row > kComfortable; --row)
    for (int column = 0; column < kColumns; ++column)
      for (const int side : {column - 1, column + 1})
        if (cards_[row][column].rank && 0 <= side && side < kColumns && IsFree(row, side) &&
            IsFree(row - 1, side))
          return Swap{row, std::min(column, side)};
  // Or a first step towards three of a rank on top of each other.
  for (int rank = CardValue::kTen; rank <= CardValue::kAce; ++rank) {
    for (int row = 1; row + 2 < kRows; ++row) {
      for (int target = 0; target < kColumns; ++target) {
        int swaps = 0;
        std::optional<Swap> step;
        for (int i = 0; i < 3; ++i) {
          const int from = Nearest(rank, row + i, target);
          swaps += std::abs(from - target);
          if (from < kColumns && from != target) step = {row + i, from < target ? from : from - 1};
        }
        if (step && swaps < kColumns * 3) consider(*step, swaps);
      }
    }
  }
  return best;
}

// The column of the nearest card of a rank, or one far away if the row has none.
int CardPlayer::Nearest(int rank, int row, int column) const {
  int nearest = 100;
  for (int i = 0; i < kColumns; ++i)
    if (cards_[row][i].rank == rank && std::abs(i - column) < std::abs(nearest - column))
      nearest = i;
  return nearest;
}

CardPlayer::Input CardPlayer::Play() {
  constexpr int kFramesForAPress = 4;
  if (++frame_ % kFramesForAPress) return {};
  Look();
  const auto swap = FindSwap();
  if (!swap) return {.raise = board_->Cell(kComfortable, 2) ? 0.0f : 1.0f};
  if (swap->row != board_->cursor_row) return {swap->row > board_->cursor_row ? kPadUp : kPadDown};
  if (swap->column != board_->cursor_column)
    return {swap->column > board_->cursor_column ? kPadRight : kPadLeft};
  return {kPadB};
}

}  // namespace tests
