#include "game/board/board_base.h"
#include "game/board/board_piece.h"
#include "game/data/settings_object.h"
#include "game/data/theme_record.h"

namespace tavrin {
namespace {

// The upper edge of a piece, above the lower edge of the field.
float TopOf(const BoardBase* board, const BoardPiece* piece) {
  const float y = piece->GetPosition().y;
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

// The same with the title's result, which the next call replaces.
constexpr title::Global<Vector3> kCellPosition{0x826F3868};
const Vector3* BoardCellPosition(const BoardBase* board, uint32_t row, uint32_t column) {
  return &(*kCellPosition = board->CellPosition(row, column));
}

}  // namespace

Float3 BoardBase::CellPosition(uint32_t row, uint32_t column) const {
  const SettingsObject& settings = *GetSettings();
  const float cell_width = settings.cell_width;
  const auto [x, y, z] = Float3(origin);
  const float field_width = static_cast<float>(columns) * cell_width;
  return {MulAdd(static_cast<float>(column) + 0.5f, cell_width, -0.5f * field_width) + x,
          MulAdd(static_cast<float>(row) - 0.5f, settings.cell_height, rise_offset) + y, z};
}

float BoardBase::StackHeight() const {
  // The row that comes in is always full.
  const BoardPiece* const first = Cell(0, 0);
  float top = first ? TopOf(this, first) : 0;
  for (uint32_t row = 1; row < rows.size(); ++row)
    for (const auto& cell : rows[row].cells)
      if (const BoardPiece* const piece = cell; piece && !piece->airborne)
        top = std::max(top, TopOf(this, piece));
  return top;
}

float BoardBase::ColumnHeight(uint32_t column) const {
  const BoardPiece* const first = Cell(0, column);
  float top = first ? TopOf(this, first) : 0;
  for (uint32_t row = 1; row < rows.size() && Cell(row, column); ++row) {
    for (uint32_t i = 0; i < BoardRow::kColumns; ++i) {
      const BoardPiece* const piece = Cell(row, i);
      if (piece && column <= i + piece->columns && !piece->airborne)
        top = std::max(top, TopOf(this, piece));
    }
  }
  return top;
}

bool BoardBase::IsInDanger() const {
  return running && theme && theme->warn_height <= StackHeight();
}

bool BoardBase::IsSpanFree(uint32_t row, uint32_t first, uint32_t end) const {
  for (uint32_t column = first; column < end; ++column)
    if (PieceOver(this, row, column)) return false;
  return true;
}

BoardPiece* BoardBase::FindPieceBelow(int32_t row, uint32_t first, uint32_t end) const {
  for (; row >= 0; --row) {
    BoardPiece* top = nullptr;
    for (uint32_t column = first; column < end; ++column) {
      BoardPiece* const piece = PieceOver(this, row, column);
      if (piece && (!top || piece->GetPosition().y > top->GetPosition().y)) top = piece;
    }
    if (top) return top;
  }
  return nullptr;
}

GUEST_FUNCTION(0x82113880, BoardCellPosition);
GUEST_ALIAS(0x82114AB0, BoardStackHeight, BoardBase::StackHeight);
GUEST_ALIAS(0x82114818, BoardColumnHeight, BoardBase::ColumnHeight);
GUEST_ALIAS(0x82114DA8, BoardIsToppedOut, BoardBase::IsInDanger);
GUEST_ALIAS(0x82114120, BoardSpanIsFree, BoardBase::IsSpanFree);
GUEST_ALIAS(0x82114310, BoardFindTopCardBelow, BoardBase::FindPieceBelow);

}  // namespace tavrin
