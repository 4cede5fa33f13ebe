#include <cmath>

#include "game/board/board_cursor.h"
#include "game/board/board_effects.h"
#include "game/board/board_piece.h"
#include "game/board/board_slots.h"
#include "game/data/settings_object.h"
#include "game/engine/display_size.h"

// What the player does with the piece at the cursor.
namespace tavrin {
namespace {

float HeightOf(const BoardPiece* piece) { return piece->GetPosition().y; }
int32_t PixelsOf(const BoardPiece* piece) { return ScreenFractionToPixels(HeightOf(piece)); }

void Slide(const BoardBase* board, BoardPiece* piece, uint32_t row, uint32_t column) {
  piece->BeginMove(board->CellPosition(row, column));
}

// Keeps a piece in place while a card slides in below it.
void Hold(const BoardBase* board, BoardPiece* piece) {
  if (piece) piece->HoldUntil(board->Now() + GetSettings()->slide_time);
}

// Whether the pieces at the cursor and to the right of it lie still, at the height of their row.
bool PairIsAtRest(const BoardBase* board, const BoardPiece* left, const BoardPiece* right) {
  const uint32_t row = board->cursor_row, column = board->cursor_column;
  const int32_t y = ScreenFractionToPixels(board->CellPosition(row, column).y);
  const int32_t cell = ScreenFractionToPixels(GetSettings()->cell_height);
  for (uint32_t i = 0; i < 2; ++i) {
    const BoardPiece* const below = board->Cell(row - 1, column + i);
    if (below && y - PixelsOf(below) < cell - 1) return false;
  }
  if ((left && left->IsVanishing()) || (right && right->IsVanishing())) return false;
  if (!left && !right) return false;
  return std::abs((left ? PixelsOf(left) : y) - (right ? PixelsOf(right) : y)) <= 1;
}

// Whether a cell's card can move out, and another one in.
bool IsAtRest(const BoardPiece* piece, const BoardPiece* below, float y) {
  constexpr float kTolerance = 0.1f;
  constexpr title::Float kToleranceBelow{0x82009060};
  const float cell = GetSettings()->cell_height;
  if (below && HeightOf(below) + cell - y > cell * kToleranceBelow) return false;
  if (!piece) return true;
  return !(std::abs(HeightOf(piece) - y) > cell * kTolerance) && !piece->IsVanishing() &&
         !piece->IsJunk();
}

}  // namespace

void BoardBase::SwapAtCursor() {
  const uint32_t row = cursor_row, column = cursor_column;
  if (column + 1 >= BoardRow::kColumns) return;
  BoardPiece* const left = Cell(row, column);
  BoardPiece* const right = Cell(row, column + 1);
  if ((left && (left->IsJunk() || left->IsMovingToLowerX())) ||
      (right && (right->IsJunk() || right->IsMovingToHigherX())))
    return;
  if (PairIsAtRest(this, left, right)) {
    Cell(row, column) = right;
    Cell(row, column + 1) = left;
    if (right) Slide(this, right, row, column);
    if (left) Slide(this, left, row, column + 1);
    if (!left || !right) {
      Hold(this, left ? left : right);
      Hold(this, Cell(row + 1, left ? column : column + 1));
    }
    SpawnCursorEffect(this);
  }
  ShowCursorCell(this);
}

void BoardSwapSideways(BoardBase* board, bool right, bool follow) {
  const uint32_t row = board->cursor_row, column = board->cursor_column;
  if (column == (right ? BoardRow::kColumns - 1 : 0)) return;
  const uint32_t target = right ? column + 1 : column - 1;
  BoardPiece* const piece = board->Cell(row, column);
  BoardPiece* const other = board->Cell(row, target);
  if (!piece && !other) {
    if (follow) board->cursor_column = target;
    return;
  }
  const float y = board->CellPosition(row, column).y;
  if (!IsAtRest(piece, board->Cell(row - 1, column), y) ||
      !IsAtRest(other, board->Cell(row - 1, target), y))
    return;
  // Two pieces that are still sliding apart aren't swapped again.
  const auto slides_away = right ? &BoardPiece::IsMovingToLowerX : &BoardPiece::IsMovingToHigherX;
  const auto other_slides_away =
      right ? &BoardPiece::IsMovingToHigherX : &BoardPiece::IsMovingToLowerX;
  if ((piece && (piece->*slides_away)()) || (other && (other->*other_slides_away)())) return;

  board->Cell(row, column) = other;
  board->Cell(row, target) = piece;
  if (other) Slide(board, other, row, column);
  if (piece) Slide(board, piece, row, target);
  Hold(board, other);
  Hold(board, piece);
  Hold(board, board->Cell(row + 1, column));
  Hold(board, board->Cell(row + 1, target));
  SpawnCursorEffect(board);
  if (follow) board->cursor_column = target;
  ShowCursorCell(board);
}

bool CrushAtCursor(BoardBase* board) {
  constexpr double kDelay = 2;
  constexpr title::Double kJoin{0x82008F20};
  if (board->crushes == 0u) {
    PlayEffect(board->no_crush_effect);
    return false;
  }
  BoardPiece* const piece = board->Cell(board->cursor_row, board->cursor_column);
  if (!piece || piece->IsCrushed() || !BoardPieceIsSettled(piece)) return false;

  // It vanishes together with pieces that are already being crushed, unless those go too soon.
  const double now = board->Now();
  if (now + kJoin > board->crush_time) board->crush_time = now + kDelay;
  piece->Crush(board->crush_time);
  board->StayBusyUntil(board->crush_time + kDelay);

  const SettingsObject& settings = *GetSettings();
  const Float2 place = settings.indicator_position;
  const float step = static_cast<float>(board->crushes - 1) * settings.indicator_spacing;
  PlayPlainEffect(board->crush_effect, {place.x + step, place.y, 1});
  board->SetCrushes(board->crushes - 1);
  return true;
}

GUEST_ALIAS(0x821183B0, BoardSwapAtCursor, BoardBase::SwapAtCursor);
GUEST_FUNCTION(0x82118D20, BoardSwapSideways);
GUEST_FUNCTION(0x82117228, CrushAtCursor);

}  // namespace tavrin
