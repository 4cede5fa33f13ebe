#include "game/board/board_history.h"

#include <cstring>

#include "console/format.h"
#include "game/board/board_cursor.h"
#include "game/board/board_effects.h"
#include "game/board/card.h"
#include "game/core/conversion.h"
#include "game/input/pad_state.h"

namespace tavrin {
namespace {

constexpr float kUnitToByte = 255, kByteToUnit = 1.0f / 255;
constexpr title::Text kBoardFileFormat{0x8200CB98};
constexpr title::Global<Be<uint32_t>> kSavedBoards{0x826F38AC};
constexpr uint8_t kNoCard = BoardSnapshot::kNoCard;

void BoardSnapshotAssign(BoardSnapshot* to, const BoardSnapshot* from) { *to = *from; }

void PlaceCard(PlayBoard* board, uint32_t row, uint32_t column, uint8_t code) {
  const RefPtr<BoardPiece> card = board->DealPiece();
  board->Cell(row, column) = card.get();
  if (card) card->Reset(code);
}

// Goes back or forward to a noted position. Only the cards, the crushes and the score change.
void ShowPosition(PlayBoard* board, int32_t index, const RefPtr<Definition>& effect) {
  if (board->cursor) PlayEffect(effect, board->cursor->GetPosition());
  board->history.current = index;
  const BoardSnapshot* const position = board->history.positions[index];
  board->SetScore(position->score);
  for (uint32_t row = 0; row < BoardSnapshot::kRows; ++row) {
    for (uint32_t column = 0; column < BoardSnapshot::kColumns; ++column) {
      BoardPiece* const piece = board->Cell(row, column);
      const uint8_t code = position->cells[row][column];
      if (code == kNoCard)
        piece ? board->RemovePiece(row, column, false) : void();
      else if (piece)
        piece->Reset(code);
      else
        PlaceCard(board, row, column, code);
    }
  }
  board->SetCrushes(position->stock_count);
  board->SetCrushProgress(position->second_count);
}

int32_t PositionCount(const PlayBoard* board) {
  return static_cast<int32_t>(board->history.positions.size());
}

void DropLastPosition(PlayBoard* board) {
  auto& positions = board->history.positions;
  delete positions.back().get();
  positions.pop_back();
}

// Notes the field's position as the newest one. It replaces those that the player has undone.
void PushBoardHistory(PlayBoard* board) {
  auto& [positions, current] = board->history;
  while (current < PositionCount(board) - 1) DropLastPosition(board);
  const BoardSnapshot* const now = board->TakeSnapshot();
  if (!positions.empty() && now->HasSameCells(positions.back())) return;
  auto* const position = new BoardSnapshot;
  if (!position) return;
  *position = *now;
  positions.push_back(position);
  current = PositionCount(board) - 1;
}

// The next rank of the same suit. After the last one of the first suit comes the special card, and
// then an empty cell.
uint8_t NextRank(uint8_t code) {
  if (code == kNoCard) return 0;
  return code + 4 > CardValue::kSpecialCode ? kNoCard : code + 4;
}
uint8_t NextSuit(uint8_t code) {
  return code < CardValue::kSpecialCode ? (code & ~3) | ((code + 1) & 3) : code;
}

}  // namespace

BoardSnapshot* PlayBoard::TakeSnapshot() {
  snapshot.time = static_cast<float>(TimerGetTime());
  snapshot.cursor_column = static_cast<uint8_t>(cursor_column);
  snapshot.cursor_row = static_cast<uint8_t>(cursor_row);
  snapshot.stock_count = static_cast<uint8_t>(crushes);
  snapshot.second_count = static_cast<uint8_t>(crush_progress);
  snapshot.slow_meter = ToWrapped<uint8_t>(kUnitToByte * GetSlowMeter());
  snapshot.score = +score;
  snapshot.card_seed = +sequence.seed;
  snapshot.card_position = +sequence.position;
  snapshot.rise_offset = +rise_offset;
  snapshot.level = +level;
  for (uint32_t row = 0; row < BoardSnapshot::kRows; ++row) {
    for (uint32_t column = 0; column < BoardSnapshot::kColumns; ++column) {
      const BoardPiece* const piece = row < rows.size() ? Cell(row, column).get() : nullptr;
      snapshot.cells[row][column] = piece ? static_cast<const Card*>(piece)->GetCode() : kNoCard;
    }
  }
  return &snapshot;
}

void PlayBoard::RestorePosition(const BoardSnapshot* snapshot) {
  const BoardSnapshot state = *snapshot;  // it may be the board's own
  for (uint32_t row = 0; row < BoardSnapshot::kRows; ++row) {
    for (uint32_t column = 0; column < BoardSnapshot::kColumns; ++column) {
      if (Cell(row, column)) RemovePiece(row, column, false);
      const uint8_t code = state.cells[row][column];
      if (code != kNoCard) PlaceCard(this, row, column, code);
    }
  }
  SetCrushProgress(state.second_count);
  SetCrushes(state.stock_count);
  SetCursor(state.cursor_row, state.cursor_column);
  SetSlowMeter(static_cast<float>(state.slow_meter) * kByteToUnit);
  GenerateCards(static_cast<int32_t>(state.card_seed), static_cast<int32_t>(state.card_position));
  rise_offset = +state.rise_offset;
  SetScore(state.score);
}

void PlayBoard::StepBack() {
  const int32_t current = history.current;
  if (!frozen && current > 0 && current <= PositionCount(this))
    ShowPosition(this, current - 1, step_back_effect);
}
void PlayBoard::StepForward() {
  const int32_t current = history.current;
  if (!frozen && current + 1 < PositionCount(this))
    ShowPosition(this, current + 1, step_forward_effect);
}
void PlayBoard::StepToStart() {
  if (!frozen && PositionCount(this) > 0) ShowPosition(this, 0, step_first_effect);
}

void RecordBoardHistory(PlayBoard* board) {
  const BoardSnapshot* const now = board->TakeSnapshot();
  auto& [positions, current] = board->history;
  const auto is_here = [&](int32_t index) {
    return 0 <= index && index < PositionCount(board) && now->HasSameCells(positions[index]);
  };
  if (!positions.empty() && (is_here(current) || now->HasGap() || now->HasHand())) return;
  if (is_here(current - 1))
    --current;
  else if (is_here(current + 1))
    ++current;
  else
    PushBoardHistory(board);
}

void ClearBoardHistory(PlayBoard* board) {
  while (!board->history.positions.empty()) DropLastPosition(board);
  board->history.current = 0;
}

void HandleBoardEditorInput(PlayBoard* board) {
  if (!board->frozen) return;
  const PadState* const pad = GetPadStateChecked(board->active_user);
  BoardSnapshot* const state = board->TakeSnapshot();
  if (state->cursor_row >= BoardSnapshot::kRows || state->cursor_column >= BoardSnapshot::kColumns)
    return;
  Be<uint8_t>& card = state->cells[state->cursor_row][state->cursor_column];
  if (pad->Pressed(kPadA)) {
    card = NextRank(card);
  } else if (pad->Pressed(kPadB)) {
    card = NextSuit(card);
  } else if (pad->Pressed(kPadX)) {
    state->stock_count = state->stock_count >= BoardBase::kMaxCrushes ? 0 : state->stock_count + 1;
  } else {
    if (pad->Pressed(kPadY)) {
      char path[260];
      console::Format(path, kBoardFileFormat, +*kSavedBoards);
      state->Save(path);
      ++*kSavedBoards;
    }
    return;
  }
  board->RestorePosition(state);
}

GUEST_ALIAS(0x8212C2D0, BuildBoardSnapshot, PlayBoard::TakeSnapshot);
GUEST_ALIAS(0x82132220, CopyBoardState, PlayBoard::RestorePosition);
GUEST_ALIAS(0x82131C50, BoardHistoryBack, PlayBoard::StepBack);
GUEST_ALIAS(0x82131E48, BoardHistoryForward, PlayBoard::StepForward);
GUEST_ALIAS(0x82132040, BoardHistoryRestart, PlayBoard::StepToStart);
GUEST_FUNCTION(0x821323A0, HandleBoardEditorInput);
GUEST_FUNCTION(0x8212DBB8, RecordBoardHistory);
GUEST_FUNCTION(0x8212DA00, PushBoardHistory);
GUEST_FUNCTION(0x8212CAA0, ClearBoardHistory);
GUEST_FUNCTION(0x8212C7F8, BoardSnapshotAssign);

}  // namespace tavrin
