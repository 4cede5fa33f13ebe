#include <algorithm>
#include <cmath>

#include "game/board/board_base.h"
#include "game/board/board_piece.h"
#include "game/data/game_config.h"
#include "game/engine/archive.h"

namespace tavrin {
namespace {

// Which cells hold a piece, and the state of each. Reading deals new pieces.
void SerializeRow(BoardRow* row, Archive* archive, BoardBase* board) {
  for (auto& cell : row->cells) {
    Be<bool> present = cell != nullptr;
    Serialize(archive, &present);
    if (!present) continue;
    if (archive->IsReading()) cell = board->DealPiece().get();
    if (!cell) continue;
    cell->Serialize(archive);
    if (archive->IsReading() && cell->IsCrushed()) cell->ShowCrush();
  }
}

// A damaged recording may have fewer rows than a board needs.
void SerializeRows(Archive* archive, Vector<BoardRow>* rows, BoardBase* board) {
  const uint32_t count = SerializeCount(archive, rows->size(), BoardRow::kColumns);
  if (archive->IsReading()) rows->resize(std::max(count, BoardBase::kStoredRows));
  for (uint32_t row = 0; row < count; ++row) SerializeRow(&(*rows)[row], archive, board);
}

// The same with the title's parameters. The board lies here while its rows are carried.
constexpr title::Global<Ptr<BoardBase>> kCurrentBoard{0x826F3864};
void SerializeRowOfBoard(BoardRow* row, Archive* archive) {
  SerializeRow(row, archive, *kCurrentBoard);
}
bool SerializeRowsOfBoard(Archive* archive, Vector<BoardRow>* rows) {
  SerializeRows(archive, rows, *kCurrentBoard);
  return true;
}

// The stage ends when its last level does.
void RestoreEndTime(BoardBase* board) {
  const double period = GetGameConfig()->stage_period;
  const double stages = std::ceil((board->next_level_time - board->start_time) / period);
  board->end_time = board->start_time + std::max(stages, 1.0) * period;
}

// These follow from the rest, but may still be those of a later moment.
void RestoreCrushes(BoardBase* board) {
  board->removed = +board->crush_progress;  // only the remainder matters
  board->crush_time = 0;
  for (const BoardRow& row : board->rows)
    for (const BoardPiece* const piece : row.cells)
      if (piece && piece->IsCrushed())
        board->crush_time = std::max<double>(board->crush_time, piece->crush_end);
  board->SetCrushes(board->crushes);
  board->SetCrushProgress(board->crush_progress);
}

}  // namespace

void BoardBase::SerializeState(Archive* archive) {
  Serialize(archive, &start_time);
  Serialize(archive, &next_level_time);
  if (archive->IsReading()) RestoreEndTime(this);
  Serialize(archive, &cursor_row);
  Serialize(archive, &cursor_column);
  Serialize(archive, &crushes);
  Serialize(archive, &crush_progress);
  Serialize(archive, &slow_meter);
  Serialize(archive, &score);
  Serialize(archive, &sequence.seed);
  // Pieces that are read take cards from the sequence, which changes its position.
  Be<int32_t> position = sequence.position;
  Serialize(archive, &position);
  Serialize(archive, &level);
  Serialize(archive, &rise_offset);
  Serialize(archive, &rise_speed);
  Serialize(archive, &top_chain_level);
  Serialize(archive, &pad_time);
  Serialize(archive, &stick_time);
  Serialize(archive, &swap_time);
  if (archive->IsReading()) {
    cursor_row = std::clamp<int32_t>(cursor_row, kLowestCursor, kHighestCursor);
    cursor_column = std::clamp<int32_t>(cursor_column, 0, BoardRow::kColumns - 1);
    ClearRows();
  }
  *kCurrentBoard = this;
  SerializeRows(archive, &rows, this);
  *kCurrentBoard = nullptr;
  if (!archive->IsReading()) return;
  GenerateCards(sequence.seed, position);
  RestoreCrushes(this);
  SetLevel(level);
  shown_score = score;
}

GUEST_ALIAS(0x82117F08, SerializeRow, SerializeRowOfBoard);
GUEST_ALIAS(0x82119C48, SerializeRows, SerializeRowsOfBoard);
GUEST_ALIAS(0x8211AC80, SerializeBoardState, BoardBase::SerializeState);

}  // namespace tavrin
