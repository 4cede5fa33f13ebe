#include "game/board/board_base.h"

#include <algorithm>

#include "console/format.h"
#include "console/random.h"
#include "console/user.h"
#include "game/board/board_effects.h"
#include "game/board/board_piece.h"
#include "game/board/board_render_node.h"
#include "game/board/board_slots.h"
#include "game/board/hand_goal.h"
#include "game/core/field.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/render/frame.h"
#include "game/scene/camera_move.h"
#include "game/scene/screen_context.h"

namespace tavrin {
namespace {

constexpr uint32_t kRefillRow = 12, kRefilledPieces = 11;

RefPtr<BoardPiece> BoardCreatePiece(BoardBase*) { return new BoardPiece; }

void Retire(BoardPiece* piece) {
  KeepWhileShown(piece);
  piece->Retire();
}

// The pieces that fall into a removed piece's place carry its chain on, one level higher. They wait
// until a card that slides in from the side has arrived.
void PassChainUp(BoardBase* board, const BoardPiece& removed, uint32_t row, uint32_t column) {
  for (++row; row < board->rows.size(); ++row) {
    BoardPiece* const above = board->Cell(row, column);
    if (!above || above->IsVanishing() || !above->loose) return;
    above->HoldUntil(board->Now() + GetSettings()->slide_time);
    above->SetChain(removed.chain_level + 1, removed.chain_argument, removed.chain_time);
  }
}

// Removed pieces earn the player new crushes.
void CountTowardsCrush(BoardBase* board) {
  const uint32_t step = GetGameConfig()->removals_per_step;
  const uint32_t progress = step ? board->removed % step : +board->removed;
  const uint32_t earned = progress == 0;
  board->SetCrushProgress(progress);
  board->SetCrushes(std::min(board->crushes + earned, BoardBase::kMaxCrushes));
}

RefPtr<BoardPiece> BoardNextCard(BoardBase* board) {
  auto& spare = board->spare_pieces;
  const RefPtr<BoardPiece> piece = spare.empty() ? board->CreatePiece() : spare.back();
  spare.pop_back();
  if (!piece) return nullptr;
  Be<int32_t>& position = board->sequence.position;
  piece->Reset(board->GetCardCode(position));
  position = (position + 1) % CardSequence::kLength;
  board->objects->AddObject(piece);
  return piece;
}

}  // namespace

BoardBase::BoardBase()
    : table(guest::virtual_table<BoardBase>.address()),
      unused_68(1, 0),
      rise_speed(GetSettings()->base_rise_speed),
      objects(new ScreenContext),
      landing_speed(title::Float{0x82009064}) {
  rows.reserve(kStoredRows);
  rows.resize(kStoredRows);
}

BoardBase::~BoardBase() { HidePuzzleMark(this); }

void BoardBase::SetPlayer(int32_t user) {
  constexpr title::Text kUnnamed{0x82008B10};
  this->user = user;
  player_name = "";
  char* const name = player_name.data();
  if (console::GetUserGamerName(user, name, player_name.capacity()) != 0)
    console::Format(player_name, kUnnamed, user + 1);
}

void BoardBase::SetClock(Clock clock) {
  this->clock = clock;
  objects->SetClock(clock);
}

void BoardBase::SetCursor(int32_t row, int32_t column) {
  cursor_row = row;
  cursor_column = column;
}

void BoardBase::GenerateCards(int32_t seed, int32_t position) {
  sequence.seed = seed;
  sequence.position = static_cast<uint32_t>(position) % CardSequence::kLength;
  console::Srand(seed);
  for (auto& code : sequence.codes) code = console::Rand() % CardValue::kSpecialCode;
}

uint8_t BoardBase::GetCardCode(uint32_t index) const {
  return sequence.codes[index % CardSequence::kLength];
}

void BoardBase::ClearRows() {
  for (BoardRow& row : rows)
    for (auto& cell : row.cells)
      if (cell) Retire(cell);
  rows.clear();
}

void BoardBase::FillColumns() {
  for (uint32_t column = 0; column < BoardRow::kColumns; ++column) {
    uint32_t count = 0, top = kRefillRow;
    for (uint32_t row = 0; row < rows.size(); ++row) {
      if (!Cell(row, column)) continue;
      ++count;
      top = std::max(top, row + 1);
    }
    for (; count < kRefilledPieces; ++count, ++top) {
      if (top >= rows.size()) rows.push_back({});
      Cell(top, column) = DealPiece().get();
    }
  }
}

void BoardBase::FillRow(uint32_t row) {
  for (int32_t column = 0; column < columns; ++column) Cell(row, column) = DealPiece().get();
}

void BoardBase::RemovePiece(uint32_t row, uint32_t column, bool count) {
  if (count) ++removed;
  if (mode != BoardMode::kPuzzle) CountTowardsCrush(this);
  BoardPiece* const piece = Cell(row, column);
  if (!piece) return;

  constexpr title::Float kHidden{0x82001B24};
  piece->SetPosition({kHidden, kHidden, 0});
  piece->SetVelocity({});
  piece->SetAcceleration({});
  Retire(piece);
  PassChainUp(this, *piece, row, column);
  piece->VanishAfter(1);
  constexpr title::Double kBusy{0x82008B20};
  StayBusyUntil(Now() + kBusy);
  for (uint32_t i = 0; i < piece->rows; ++i)
    for (uint32_t j = 0; j < piece->columns; ++j) Cell(row + i, column + j) = nullptr;
}

void BoardBase::VanishMarked() {
  const uint32_t count = marked.size(), step = GetSettings()->vanish_step;
  const uint32_t total = count * step;
  for (uint32_t i = 0; i < count; ++i) {
    BoardPiece* const piece = marked[i];
    piece->VanishAfter(total);
    piece->HideAfter(total);
    piece->DropAfter(i * step);
    StayBusyUntil(Now() + total * BoardPiece::kTimeUnit);
  }
  constexpr title::Float kShake{0x82008B34};
  CameraMoveSetLifetime(static_cast<float>(total) * kShake);
  last_vanished = count;
  marked.clear();
}

void FindTopChainLevel(BoardBase* board) {
  for (uint32_t row = 1; row <= BoardBase::kTopRow; ++row)
    for (const auto& cell : board->rows[row].cells)
      if (const BoardPiece* const piece = cell)
        board->top_chain_level = std::max(+board->top_chain_level, +piece->chain_level);
}

GUEST_ALIAS(0x8211AE68, BoardBaseCtor, guest::Construct<BoardBase>);
GUEST_ALIAS(0x8211BD20, BoardBaseDtor, guest::Destruct<BoardBase>);
GUEST_ALIAS(0x8211D710, BoardBaseDeletingDtor, guest::Delete<BoardBase>);
GUEST_ALIAS(0x82113460, BoardSetPlayer, BoardBase::SetPlayer);
GUEST_ALIAS(0x8211BD10, BoardSetLimitsObject, SetField<&BoardBase::theme>);
GUEST_ALIAS(0x82114C50, BoardSetTimerId, BoardBase::SetClock);
GUEST_ALIAS(0x821133D0, BoardSetCursor, BoardBase::SetCursor);
GUEST_ALIAS(0x82113360, GenerateCardSequence, BoardBase::GenerateCards);
GUEST_ALIAS(0x821134C8, GetCardCodeAt, BoardBase::GetCardCode);
GUEST_FUNCTION(0x8211CCC0, BoardNextCard);
GUEST_ALIAS(0x82115738, BoardClearRows, BoardBase::ClearRows);
GUEST_FUNCTION(0x82115F90, BoardCreatePiece);
GUEST_ALIAS(0x82115E08, FillColumns, BoardBase::FillColumns);
GUEST_ALIAS(0x82116230, FillRow, BoardBase::FillRow);
GUEST_ALIAS(0x82113AC8, BoardRemoveCard, BoardBase::RemovePiece);
GUEST_ALIAS(0x82115148, BoardVanishMarked, BoardBase::VanishMarked);
GUEST_ALIAS(0x821146D8, BoardRaiseTopState, FindTopChainLevel);
GUEST_ALIAS(0x821134D8, BoardRowCount, Vector<BoardRow>::size);
GUEST_ALIAS(0x821158B8, RowVectorReserve, Vector<BoardRow>::reserve);
GUEST_ALIAS(0x82115BF8, RowVectorPushBack, Vector<BoardRow>::push_back);
GUEST_ALIAS(0x82113830, BoardRenderNodeDelete, guest::Delete<BoardRenderNode>);
GUEST_TABLE(BoardBase, 0x82009068, {kSetUp, Fn<BoardBaseSetup>},
            {kCreatePiece, Fn<BoardCreatePiece>}, {kScanLine, Fn<BoardScanLineForRuns>},
            {kDealPiece, Fn<BoardNextCard>}, {kSwapSideways, Fn<BoardSwapSideways>},
            {kSetScore, Fn<BoardSetScore>}, {kClearOut, Fn<UpdateBoardClearOut>},
            {kSetTextAlpha, Fn<BoardSetTextAlpha>}, {kCrush, Fn<CrushAtCursor>},
            {kSetShown, Fn<BoardSetShown>});

}  // namespace tavrin
