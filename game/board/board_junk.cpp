#include "game/board/board_effects.h"
#include "game/board/board_piece.h"

namespace tavrin {
namespace {

// The lowest free row above the field.
uint32_t FindFreeRow(BoardBase* board) {
  uint32_t row = board->height;
  if (row >= board->rows.size()) board->rows.resize(row + 1);
  while (!board->IsSpanFree(row, 0, board->columns))
    if (++row >= board->rows.size()) board->rows.push_back({});
  return row;
}

// One of the pieces that a block breaks into. They turn over one after the other, and may fall once
// all have.
void PlaceBrokenPiece(BoardBase* board, uint32_t row, uint32_t column, uint32_t chain_level,
                      uint32_t number, uint32_t count) {
  BoardPiece* const piece = board->DealPiece().get();
  board->Cell(row, column) = piece;
  if (!piece) return;
  const Float3 position = board->CellPosition(row, column);
  piece->SetPosition(position);
  piece->SetAcceleration({});
  piece->SetLoose(false);
  piece->LoosenAfter(BoardPiece::kTurnTime * (count + 2));
  piece->SetChain(chain_level, 1, BoardPiece::kNoDeadline);
  piece->SetFaceDown(true);
  piece->EndTurnAfter(BoardPiece::kTurnTime * number);
  PlayPlainEffect(board->new_piece_effect, position);
}

void BreakJunkPiece(BoardBase* board, uint32_t row, uint32_t column, uint32_t chain_level) {
  BoardPiece* const junk = board->Cell(row, column);
  if (!junk) return;
  while (row > 1 && board->Cell(row - 1, column) == junk) --row;
  while (column > 0 && board->Cell(row, column - 1) == junk) --column;
  const uint32_t columns = junk->columns, rows = junk->rows;
  junk->Retire();
  for (uint32_t j = 0; j < columns; ++j)
    for (uint32_t i = 0; i < rows; ++i)
      PlaceBrokenPiece(board, row + i, column + j, chain_level, 1 + j + i * columns,
                       columns * rows);
}

// The title has the column first.
void BoardBreakAdjacentJunk(BoardBase* board, uint32_t column, uint32_t row) {
  board->BreakJunkAround(row, column);
}

}  // namespace

void BoardBase::AddJunkRows(uint32_t count) {
  constexpr double kBusy = 1;
  if (count > 0) PlayPlainEffect(junk_effect, {});
  for (; count > 0; --count) {
    const uint32_t row = FindFreeRow(this);
    const RefPtr<BoardPiece> piece = DealPiece();
    if (!piece) return;
    piece->airborne = true;
    piece->SetColumns(BoardRow::kColumns);
    for (int32_t column = 0; column < columns; ++column) Cell(row, column) = piece.get();
    piece->SetPosition(CellPosition(row, 0));
    piece->SetAcceleration({0, Gravity(), 0});
    StayBusyUntil(Now() + kBusy);
  }
}

void BoardBase::BreakJunkAround(uint32_t row, uint32_t column) {
  const BoardPiece* const piece = Cell(row, column);
  if (!piece) return;
  const uint32_t chain_level = piece->chain_level + 1;
  const auto break_at = [&](uint32_t row, uint32_t column) {
    BoardPiece* const neighbour = Cell(row, column);
    if (neighbour && neighbour->IsRestingJunk()) BreakJunkPiece(this, row, column, chain_level);
  };
  if (row > 0) break_at(row - 1, column);
  if (row < kTopRow) break_at(row + 1, column);
  if (column > 0) break_at(row, column - 1);
  if (column + 1 < BoardRow::kColumns) break_at(row, column + 1);
}

GUEST_ALIAS(0x821162E8, AddJunkRows, BoardBase::AddJunkRows);
GUEST_FUNCTION(0x821166C8, BreakJunkPiece);
GUEST_FUNCTION(0x821195B8, BoardBreakAdjacentJunk);

}  // namespace tavrin
