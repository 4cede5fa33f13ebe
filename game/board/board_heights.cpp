#include "game/board/board_base.h"
#include "game/board/board_piece.h"
#include "game/data/settings_object.h"
#include "game/data/theme_record.h"

namespace tavrin {
namespace {

// The upper edge of a piece, above the lower edge of the field.
float TopOf(const BoardBase* board, const BoardPiece* piece) {
  const float y = GameObjectGetPosition(piece).y;
  return MulAdd(GetSettings()->cell_height, 0.5f, y) - board->origin.y;
}

// The piece that covers a cell. One that slides sideways still covers the cell it comes from.
BoardPiece* PieceOver(const BoardBase* board, uint32_t row, uint32_t column) {
  const BoardRow& cells = board->rows[row];
  if (BoardPiece* const piece = cells.cells[column]) return piece;
  if (column > 0)
    if (BoardPiece* const left = cells.cells[column - 1]; left && left->IsMovingToLowerX())
      return left;
  if (column + 1 < BoardRow::kColumns)
    if (BoardPiece* const right = cells.cells[column + 1]; right && right->IsMovingToHigherX())
      return right;
  return nullptr;
}

}  // namespace

Float3 BoardCellPosition(const BoardBase* board, uint32_t row, uint32_t column) {
  const float width = GetSettings()->cell_width, height = GetSettings()->cell_height;
  const auto [x, y, z] = Float3(board->origin);
  const float field_width = static_cast<float>(board->columns) * width;
  return {MulAdd(static_cast<float>(column) + 0.5f, width, -0.5f * field_width) + x,
          MulAdd(static_cast<float>(row) - 0.5f, height, board->rise_offset) + y, z};
}

float BoardStackHeight(const BoardBase* board) {
  // The row that comes in is always full.
  const BoardPiece* const first = board->Cell(0, 0);
  float height = first ? TopOf(board, first) : 0;
  for (uint32_t row = 1; row < board->rows.size(); ++row)
    for (const auto& cell : board->rows[row].cells)
      if (const BoardPiece* const piece = cell; piece && !piece->airborne)
        height = std::max(height, TopOf(board, piece));
  return height;
}

float BoardColumnHeight(const BoardBase* board, uint32_t column) {
  const BoardPiece* const first = board->Cell(0, column);
  float height = first ? TopOf(board, first) : 0;
  for (uint32_t row = 1; row < board->rows.size() && board->Cell(row, column); ++row) {
    for (uint32_t i = 0; i < BoardRow::kColumns; ++i) {
      const BoardPiece* const piece = board->Cell(row, i);
      if (piece && column <= i + piece->columns && !piece->airborne)
        height = std::max(height, TopOf(board, piece));
    }
  }
  return height;
}

bool BoardIsInDanger(const BoardBase* board) {
  return board->running && board->theme && board->theme->warn_height <= BoardStackHeight(board);
}

bool BoardSpanIsFree(const BoardBase* board, uint32_t row, uint32_t first, uint32_t end) {
  for (uint32_t column = first; column < end; ++column)
    if (PieceOver(board, row, column)) return false;
  return true;
}

BoardPiece* BoardFindTopCardBelow(const BoardBase* board, int32_t row, uint32_t first,
                                  uint32_t end) {
  for (; row >= 0; --row) {
    BoardPiece* top = nullptr;
    for (uint32_t column = first; column < end; ++column) {
      BoardPiece* const piece = PieceOver(board, row, column);
      if (piece && (!top || GameObjectGetPosition(piece).y > GameObjectGetPosition(top).y))
        top = piece;
    }
    if (top) return top;
  }
  return nullptr;
}

GUEST_FUNCTION(0x82113880, BoardCellPosition);
GUEST_FUNCTION(0x82114AB0, BoardStackHeight);
GUEST_FUNCTION(0x82114818, BoardColumnHeight);
GUEST_ALIAS(0x82114DA8, BoardIsToppedOut, BoardIsInDanger);
GUEST_FUNCTION(0x82114120, BoardSpanIsFree);
GUEST_FUNCTION(0x82114310, BoardFindTopCardBelow);

}  // namespace tavrin
