#include <algorithm>

#include "game/board/board_cursor.h"
#include "game/board/board_effects.h"
#include "game/board/board_piece.h"
#include "game/board/board_slots.h"
#include "game/board/play_board_slots.h"
#include "game/board/score_numbers.h"
#include "game/data/game_config.h"
#include "game/display/screen_effects.h"
#include "game/engine/tuning_value.h"
#include "game/input/motors.h"
#include "game/input/pad_state.h"
#include "game/render/render_context.h"
#include "game/scene/game_object.h"
#include "game/scene/screen_context.h"

// One frame of a board: what moves, what ends, and which hands there are.
namespace tavrin {
namespace {

constexpr title::Float kLevelShare{0x82008B30};

// Calls visit(row, column, piece) for each piece, from the lowest row up. It returns how many
// columns to move on by.
template <class Visit>
void ForEachPiece(BoardBase* board, uint32_t first_row, uint32_t rows, Visit visit) {
  for (uint32_t row = first_row; row < rows; ++row) {
    for (uint32_t column = 0; column < BoardRow::kColumns;) {
      BoardPiece* const piece = board->Cell(row, column);
      column += piece ? std::max<uint32_t>(visit(row, column, piece), 1) : 1;
    }
  }
}

// Whether any piece is falling, vanishing or turning. Then the stack waits, and the game can't end.
bool IsBusy(BoardBase* board, uint32_t rows) {
  bool busy = false;
  ForEachPiece(board, 0, rows, [&](uint32_t, uint32_t, BoardPiece* piece) {
    busy |= piece->GetVelocity().y != 0 || piece->IsVanishing() || piece->IsTurning();
    return 1;
  });
  return busy;
}

// Takes away what has vanished, and puts the rest on its cells.
void UpdatePieces(BoardBase* board, uint32_t rows) {
  const double now = board->Now();
  ForEachPiece(board, 0, rows, [&](uint32_t row, uint32_t column, BoardPiece* piece) {
    const uint32_t columns = piece->columns;
    if (row == 0 || !piece->IsVanishing()) piece->SetTinted(row == 0);
    if (piece->loose_time != BoardPiece::kNever && now > piece->loose_time) piece->SetLoose(true);
    if (piece->IsGone())
      board->RemovePiece(row, column, true);
    else if (!piece->IsFalling() && !piece->IsMoving() && !piece->IsVanishing())
      piece->SetPosition(board->CellPosition(row, column));
    return columns;
  });
}

// Lets pieces fall and land. Returns whether any of them carries a chain.
bool SettlePieces(BoardBase* board, uint32_t rows) {
  for (uint32_t column = 0; column < BoardRow::kColumns; ++column)
    if (BoardPiece* const piece = board->Cell(0, column))
      piece->SetPosition(board->CellPosition(0, column));
  bool in_chain = false;
  ForEachPiece(board, 1, rows, [&](uint32_t row, uint32_t column, BoardPiece*) {
    const uint32_t columns = BoardSettleCell(board, row, column);
    const BoardPiece* const piece = board->Cell(row, column);
    in_chain |= piece && piece->chain_level >= 2;
    return columns;
  });
  return in_chain;
}

// The game is over when the stack has come to the top line and nothing is going on that could still
// lower it.
bool IsOver(const BoardBase* board) {
  return board->Now() > board->busy_until &&
         board->rows.size() > static_cast<uint32_t>(board->height) && board->theme &&
         board->StackHeight() >= board->theme->stack_limit;
}

void FindHands(BoardBase* board, uint32_t rows) {
  const auto columns = static_cast<uint32_t>(board->columns);
  for (uint32_t row = 1; row <= BoardBase::kTopRow; ++row)
    board->ScanLine(&board->Cell(row, 0), columns, 1);
  for (uint32_t column = 0; column < columns; ++column)
    board->ScanLine(&board->Cell(1, column), rows - 1, BoardRow::kColumns);
}

// A piece that has landed and made no hand carries the chain no further.
void EndChains(BoardBase* board) {
  for (uint32_t column = 0; column < BoardRow::kColumns; ++column) {
    for (uint32_t row = 1; row <= BoardBase::kTopRow; ++row) {
      BoardPiece* const piece = board->Cell(row, column);
      if (!piece) break;  // what lies above a gap is still to fall
      if (piece->chain_level != 1 && !piece->IsVanishing() && piece->loose && !piece->IsFalling())
        piece->EndChain();
    }
  }
}

void UpdateCursor(BoardBase* board) {
  if (board->cursor) board->cursor->ShowDirection(Pushed(GetPadState(board->user)->right_stick.x));
}

void UpdateRunningBoard(BoardBase* board) {
  board->objects->Update();
  const uint32_t rows = board->rows.size();
  if (rows <= BoardBase::kTopRow) return;
  bool busy = IsBusy(board, rows);
  board->hold_rise = board->HoldsRise() || busy;
  if (board->mode != BoardMode::kPuzzle) {
    busy |= board->hold_rise || board->refill;
    BoardUpdateRise(board);
  }
  UpdatePieces(board, rows);
  ShowCursorCell(board);
  busy |= SettlePieces(board, rows);
  if (!busy && board->mode != BoardMode::kEndless && IsOver(board)) board->EndGame();

  if (!board->frozen) FindHands(board, rows);
  AwardMultiHandBonus(board);
  board->VanishMarked();
  EndChains(board);
  FindTopChainLevel(board);
  board->objects->MoveNodes();

  UpdateCursor(board);
  if (board->refill) board->FillColumns();
  PulseDangerColumns(board);
  board->stack_height = board->StackHeight();
}

void UpdateLevelClock(BoardBase* board) {
  if (board->Now() < board->next_level_time) return;
  board->SetLevel(board->level + 1);
  board->next_level_time += kLevelShare * GetGameConfig()->stage_period;
}

// A mark beside the board shows whether a puzzle has crushes left.
void UpdatePuzzleMark(BoardBase* board) {
  const bool ready = board->crushes != 0;
  SetValue(board->crush_ready_value, ready);
  auto& mark = board->puzzle_mark;
  if (!ready && mark) {
    mark->SetEnabled(false);
    EndEffect(&mark);
  }
  if (!ready || !board->puzzle_mark_effect) return;
  const Vector2& place = GetGameConfig()->level_marker_pos;
  const bool is_new = !mark;
  if (is_new) mark = RefPtr<GameObject>(new GameObject(board->puzzle_mark_effect.get()));
  if (!mark) return;
  mark->SetPosition({place.x, place.y, 0});
  if (is_new) mark->Start();
}

}  // namespace

void UpdateBoardFrame(BoardBase* board) {
  SetVibratingPad(board->user);
  if (board->cursor_context) board->cursor_context->enabled = !TimerIsPaused();
  const uint32_t score = board->score;
  SetCurrentScreenContext(board->objects);
  BoardHandleStickInput(board);
  const bool puzzle = board->mode == BoardMode::kPuzzle;
  if (puzzle) {
    SetEffectStrength(0, 0);
    SetEffectStrength(1, 0);
  } else {
    BoardUpdateSlowMotion(board);
  }
  const bool may_raise = board->input_enabled && board->raise_enabled;
  board->raise = may_raise ? +GetPadState(board->user)->left_trigger : 0;
  board->chain_hands = board->junk_rows = 0u;
  board->top_chain_level = 1u;

  if (board->running) UpdateRunningBoard(board);
  puzzle ? UpdatePuzzleMark(board) : UpdateLevelClock(board);
  board->OnFrameEnd();
  board->gained = std::max(static_cast<int32_t>(board->score - score), 0);
  if (board->opening_object) {
    if (puzzle) {
      board->opening_object->Deactivate();
      SetEffectStrength(0, 0);
    }
    board->opening_object.Reset();
  }
}

GUEST_ALIAS(0x82121350, PlayBoardFrameUpdate, UpdateBoardFrame);

}  // namespace tavrin
