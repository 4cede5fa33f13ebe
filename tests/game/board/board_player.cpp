#include "tests/game/board/board_player.h"

#include <utility>

#include "game/board/hand_finder.h"
#include "game/engine/timer_table.h"

namespace tests {
namespace {

using namespace tavrin;

constexpr int32_t kColumns = BoardRow::kColumns;

struct Swap {
  int32_t row, column;
};

bool HasHand(const BoardBase& board, uint32_t row, uint32_t column, uint32_t count,
             uint32_t stride) {
  const CardLine line(&board.Cell(row, column), count, stride);
  const FoundHands hands(line);
  return hands.begin() != hands.end();
}

bool MakesHand(const BoardBase& board, Swap swap) {
  const auto [row, column] = swap;
  auto& a = board.Cell(row, column);
  auto& b = board.Cell(row, column + 1);
  if (!a || !b || !a->CanMatch() || !b->CanMatch()) return false;
  std::swap(a, b);
  const bool makes = HasHand(board, row, 0, kColumns, 1) ||
                     HasHand(board, 1, column, BoardBase::kTopRow, kColumns) ||
                     HasHand(board, 1, column + 1, BoardBase::kTopRow, kColumns);
  std::swap(a, b);
  return makes;
}

Swap ChooseSwap(const BoardBase& board) {
  for (int32_t row = BoardBase::kHighestCursor; row >= BoardBase::kLowestCursor; --row)
    for (int32_t column = 0; column + 1 < kColumns; ++column)
      if (MakesHand(board, {row, column})) return {row, column};
  const int32_t any = TimerGetFrameCount(0) / 60 * 7;
  return {1 + any % 5, any / 5 % (kColumns - 1)};
}

}  // namespace

void PlayOn(BoardInPlay* game) {
  const BoardBase& board = *game->board;
  const auto [row, column] = ChooseSwap(board);
  uint16_t buttons = 0;
  if (board.cursor_row != row) buttons |= board.cursor_row < row ? kPadUp : kPadDown;
  if (board.cursor_column != column) buttons |= board.cursor_column < column ? kPadRight : kPadLeft;
  if (buttons == 0) buttons = kPadB;
  game->Frame(buttons);
  for (int i = 0; i < 5; ++i) game->Frame();
}

}  // namespace tests
