#include <algorithm>
#include <cmath>

#include "game/board/board_base.h"
#include "game/board/board_piece.h"
#include "game/board/board_slots.h"
#include "game/core/conversion.h"
#include "game/core/field.h"
#include "game/data/settings_object.h"

// Boards without hands: three or more pieces of one colour in a line vanish.
namespace tavrin {
namespace {

constexpr uint32_t kShortestRun = 3;

uint32_t CountMatchingRun(Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  BoardPiece* const first = cells[0];
  if (!first || !first->CanMatch()) return 1;
  uint32_t length = 1;
  for (; length < count; ++length) {
    BoardPiece* const next = cells[length * stride];
    if (!next || !next->CanMatch() || next->GetMatchGroup() != first->GetMatchGroup()) break;
  }
  return length;
}

uint32_t CountFaceDownRun(Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  uint32_t length = 0;
  while (length < count && cells[length * stride] && cells[length * stride]->face_down) ++length;
  return std::max(length, 1u);
}

void TurnUpFaceDownRuns(BoardBase*, Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
  for (uint32_t i = 0; i + 1 < count; ++i) {
    const uint32_t length = CountFaceDownRun(cells + i * stride, count - i, stride);
    if (length < kShortestRun) continue;
    for (uint32_t j = 0; j < length; ++j) cells[(i + j) * stride]->SetFaceDown(false);
  }
}

// The pieces vanish, and take the highest chain level among them.
void ScoreRun(BoardBase* board, Ptr<BoardPiece>* cells, uint32_t length, uint32_t stride) {
  constexpr title::Double kBusy{0x82008B20};
  uint32_t level = 1;
  Float3 sum;
  for (uint32_t i = 0; i < length; ++i) {
    BoardPiece* const piece = cells[i * stride];
    sum = sum + piece->GetPosition();
    level = std::max(level, +piece->chain_level);
    const auto cell = static_cast<uint32_t>(cells + i * stride - board->rows[0].cells);
    board->BreakJunkAround(cell / BoardRow::kColumns, cell % BoardRow::kColumns);
    piece->VanishAfter(1);
    board->StayBusyUntil(board->Now() + kBusy);
  }
  for (uint32_t i = 0; i < length; ++i)
    cells[i * stride]->SetChain(level, 1, BoardPiece::kNoDeadline);
  if (level >= 2) {
    constexpr title::Float kDepth{0x82005578};
    const float part = 1 / static_cast<float>(length);
    const Vector3 centre{part * sum.x, part * sum.y, kDepth};
    ++board->junk_rows;
    board->AnnounceChain(level, centre, false);
    const float factor = static_cast<float>(std::pow(2.0, level - 2));
    board->SetScore(board->score + ToWrapped<uint32_t>(factor) * board->chain_factor);
  }
  board->SetScore(board->score + length * board->points_per_piece);
}

void SetByte76(BoardBase* board) { board->unused_76 = true; }
double GetCellWidth() { return GetSettings()->cell_width; }
double GetCellHeight() { return GetSettings()->cell_height; }

}  // namespace

void BoardScanLineForRuns(BoardBase* board, Ptr<BoardPiece>* cells, uint32_t count,
                          uint32_t stride) {
  for (uint32_t i = 0; i + 1 < count;) {
    const uint32_t length = CountMatchingRun(cells + i * stride, count - i, stride);
    if (length >= kShortestRun) ScoreRun(board, cells + i * stride, length, stride);
    i += length >= kShortestRun ? length : 1;
  }
}

GUEST_FUNCTION(0x82119E48, BoardScanLineForRuns);
GUEST_FUNCTION(0x821130C8, CountMatchingRun);
GUEST_ALIAS(0x821131A8, CountFlaggedRun, CountFaceDownRun);
GUEST_ALIAS(0x82113240, ClearFlaggedRuns, TurnUpFaceDownRuns);
GUEST_ALIAS(0x82113238, GetFloatAt696, GetField<&BoardBase::text_alpha>);
GUEST_FUNCTION(0x82113300, SetByte76);
GUEST_ALIAS(0x82113310, GetSettingsFloat276, GetCellWidth);
GUEST_ALIAS(0x82113338, GetSettingsFloat280, GetCellHeight);

}  // namespace tavrin
