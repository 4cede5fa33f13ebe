#include "game/board/board_effects.h"
#include "game/board/board_piece.h"
#include "game/board/board_slots.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"

namespace tavrin {
namespace {

float CellHeight() { return GetSettings()->cell_height; }

void MoveCellsDown(BoardBase* board, const BoardPiece& piece, uint32_t row, uint32_t column) {
  for (uint32_t i = 0; i < piece.rows; ++i) {
    for (uint32_t j = 0; j < piece.columns; ++j) {
      board->Cell(row + i - 1, column + j) = board->Cell(row + i, column + j);
      board->Cell(row + i, column + j) = nullptr;
    }
  }
}

// A falling piece belongs to the row that its middle is in, until it lands.
void Fall(BoardBase* board, BoardPiece* piece, const BoardPiece* below, uint32_t row,
          uint32_t column) {
  Transform& transform = *piece->transform;
  for (; row > 0 && board->IsSpanFree(row - 1, column, column + piece->columns); --row) {
    if (board->CellPosition(row - 1, column).y + CellHeight() <= transform.position().y) break;
    MoveCellsDown(board, *piece, row, column);
  }
  if (!below) return;
  const float rest = below->GetPosition().y + CellHeight();
  if (!(rest > transform.position().y)) return;
  piece->airborne = false;
  transform.position().y = rest;
  if (Length(transform.velocity) > board->landing_speed)
    SpawnLandingEffect(board, transform.position());
  // If the piece below is still falling, they fall on together.
  transform.velocity = below->GetVelocity();
  transform.acceleration = below->GetAcceleration();
}

// Whether there is nothing under it that would hold it.
bool HasRoomBelow(const BoardBase* board, const BoardPiece& piece, const BoardPiece* below,
                  uint32_t row, uint32_t column) {
  return board->IsSpanFree(row - 1, column, column + piece.columns) ||
         (below && below->IsFalling());
}

void Rest(BoardBase* board, BoardPiece* piece, const BoardPiece* below, uint32_t row,
          uint32_t column) {
  Transform& transform = *piece->transform;
  if (piece->IsMoving()) {
    transform.position().y = board->CellPosition(row, column).y;
    return;
  }
  if (board->frozen) return;
  if (piece->CanFall() && HasRoomBelow(board, *piece, below, row, column)) {
    transform.acceleration = {0, board->Gravity(), 0};
    return;
  }
  if (piece->IsVanishing() && !piece->IsCrushed()) board->BreakJunkAround(row, column);
  const auto [x, y, z] = board->CellPosition(row, column);
  transform.position() = {x, y, transform.position().z};
}

}  // namespace

float BoardBase::Gravity() const {
  const GameConfig& config = *GetGameConfig();
  return mode == BoardMode::kPuzzle ? config.level_gravity : config.gravity;
}

uint32_t BoardSettleCell(BoardBase* board, uint32_t row, uint32_t column) {
  BoardPiece* const piece = board->Cell(row, column);
  if (!piece) return 1;
  const uint32_t columns = piece->columns;
  if (!piece->transform) return columns;
  const BoardPiece* const below =
      board->FindPieceBelow(static_cast<int32_t>(row) - 1, column, column + columns);
  if (piece->IsFalling())
    Fall(board, piece, below, row, column);
  else
    Rest(board, piece, below, row, column);
  return columns;
}

GUEST_FUNCTION(0x8211A1E8, BoardSettleCell);

}  // namespace tavrin
