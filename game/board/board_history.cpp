#include "game/board/board_history.h"

#include "game/board/board_cursor.h"
#include "game/board/board_effects.h"
#include "game/board/card.h"
#include "game/board/play_board.h"
#include "game/core/conversion.h"

namespace tavrin {
namespace {

constexpr float kUnitToByte = 255, kByteToUnit = 1.0f / 255;
constexpr uint8_t kNoCard = BoardSnapshot::kNoCard;

void DropLast(BoardHistory* history) {
  delete history->positions.back().get();
  history->positions.pop_back();
}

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

// The same with the title's parameters.
void PushBoardHistory(PlayBoard* board) { board->history.Add(*board->TakeSnapshot()); }
void ClearBoardHistory(PlayBoard* board) {
  while (!board->history.positions.empty()) DropLast(&board->history);
}

}  // namespace

void BoardHistory::Note(const BoardSnapshot& position) {
  const auto is_here = [&](int32_t index) {
    return 0 <= index && index < Count() && position.HasSameCells(*positions[index]);
  };
  if (!positions.empty() && (is_here(current) || position.HasGap() || position.HasHand())) return;
  if (is_here(current - 1))
    --current;
  else if (is_here(current + 1))
    ++current;
  else
    Add(position);
}

void BoardHistory::Add(const BoardSnapshot& position) {
  while (current < Count() - 1) DropLast(this);
  if (!positions.empty() && position.HasSameCells(*positions.back())) return;
  auto* const copy = new BoardSnapshot;
  if (!copy) return;
  *copy = position;
  positions.push_back(copy);
  current = Count() - 1;
}

void BoardHistory::Clear() {
  while (!positions.empty()) DropLast(this);
  current = 0;
}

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

void PlayBoard::NotePosition() {
  BoardSnapshot position = *TakeSnapshot();
  // A card that is being crushed is still there, and comes back together with its crush.
  for (const BoardRow& row : rows)
    for (const BoardPiece* const piece : row.cells)
      if (piece && piece->IsCrushed()) ++position.stock_count;
  history.Note(position);
}

void PlayBoard::RestorePosition(const BoardSnapshot& snapshot) {
  const BoardSnapshot state = snapshot;  // it may be the board's own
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
  ShowCursorCell(this);  // before it is seen where it was
  SetSlowMeter(static_cast<float>(state.slow_meter) * kByteToUnit);
  GenerateCards(static_cast<int32_t>(state.card_seed), static_cast<int32_t>(state.card_position));
  rise_offset = +state.rise_offset;
  SetScore(state.score);
}

void PlayBoard::StepBack() {
  const int32_t current = history.current;
  if (!frozen && current > 0 && current <= history.Count())
    ShowPosition(this, current - 1, step_back_effect);
}
void PlayBoard::StepForward() {
  const int32_t current = history.current;
  if (!frozen && current + 1 < history.Count())
    ShowPosition(this, current + 1, step_forward_effect);
}
void PlayBoard::StepToStart() {
  if (!frozen && history.Count() > 0) ShowPosition(this, 0, step_first_effect);
}

GUEST_ALIAS(0x8212C2D0, BuildBoardSnapshot, PlayBoard::TakeSnapshot);
GUEST_ALIAS(0x82132220, CopyBoardState, PlayBoard::RestorePosition);
GUEST_ALIAS(0x82131C50, BoardHistoryBack, PlayBoard::StepBack);
GUEST_ALIAS(0x82131E48, BoardHistoryForward, PlayBoard::StepForward);
GUEST_ALIAS(0x82132040, BoardHistoryRestart, PlayBoard::StepToStart);
GUEST_ALIAS(0x8212DBB8, RecordBoardHistory, PlayBoard::NotePosition);
GUEST_FUNCTION(0x8212DA00, PushBoardHistory);
GUEST_FUNCTION(0x8212CAA0, ClearBoardHistory);
GUEST_FUNCTION(0x8212C7F8, BoardSnapshotAssign);

}  // namespace tavrin
