#include <algorithm>

#include "game/board/board_effects.h"
#include "game/board/board_piece.h"
#include "game/board/board_slots.h"
#include "game/board/play_board.h"
#include "game/board/score_numbers.h"
#include "game/core/random.h"
#include "game/core/weight_curves.h"
#include "game/data/settings_object.h"
#include "game/display/screen_effects.h"
#include "game/engine/tuning_value.h"
#include "game/input/motors.h"
#include "game/render/render_context.h"
#include "game/scene/screen_context.h"

// How the cards arrive at the start of a game, and leave at its end.
namespace tavrin {
namespace {

constexpr title::Double kTextsFadeIn{0x8200A760};
constexpr title::Float kTextFadeSlope{0x82001954}, kPuzzleOpeningEnd{0x8200A768};
constexpr title::Float kAway{0x8200A7D0};  // removed cards are put there

// What `progress` was at the last call, for either board.
constexpr title::Global<Be<float>> kLastProgress{0x826F3878};

void UpdateOpeningEffect(BoardBase* board, float progress) {
  const bool puzzle = board->Player() == 0 && board->mode == BoardMode::kPuzzle;
  auto& object = board->opening_object;
  if (object && !object->IsAlive()) object.Reset();
  if (puzzle && progress > kPuzzleOpeningEnd)
    EndEffect(&object);
  else if (!object)
    if (const auto& definition = board->opening_effects[board->Player()])
      object = definition->Spawn({});
  if (!puzzle) return;
  const float strength = BellCurveWeight(progress);
  SetEffectStrength(0, TimerIsPaused() ? 0 : strength);
  if (object) object->SetStrength(strength);
}

// Cards fly to their cells face down. Then each turns over at a time of its own.
void PlaceDealtCards(BoardBase* board, float progress, float arrival) {
  const SettingsObject* const settings = GetSettings();
  const Float3 offset = settings->deal_start_offset;
  const float part = std::min(progress / arrival, 1.0f);
  for (uint32_t row = 0; row < board->rows.size(); ++row) {
    for (uint32_t column = 0; column < BoardRow::kColumns; ++column) {
      BoardPiece* const piece = board->Cell(row, column);
      if (!piece) continue;
      const Float3 target = board->CellPosition(row, column), start = target + offset;
      piece->SetPosition(start + (target - start) * part);
      if (progress < arrival)
        piece->SetFaceDown(true);
      else if (piece->face_down && !piece->IsTurning())
        piece->EndTurnAfter(RandomFloat() *
                            (settings->opening_settle_time - BoardPiece::kTurnTime));
    }
  }
}

}  // namespace

void UpdateBoardIntro(BoardBase* board, float progress) {
  SetVibratingPad(board->user);
  board->objects->Update();
  if (board->cursor_context) board->cursor_context->enabled = false;
  UpdateOpeningEffect(board, progress);

  const SettingsObject* const settings = GetSettings();
  const float arrival =
      settings->opening_fall_time / (settings->opening_fall_time + settings->opening_settle_time);
  if (*kLastProgress < arrival && arrival < progress) PlayEffect(board->reveal_effect);
  PlaceDealtCards(board, progress, arrival);
  board->SetTextAlpha(progress < kTextsFadeIn ? 0 : 1 - (1 - progress) * kTextFadeSlope);
  board->objects->MoveNodes();
  if (!board->labels.empty()) board->labels.clear();
  *kLastProgress = progress;
}

void UpdateBoardClearOut(BoardBase* board, float progress) {
  SetVibratingPad(board->user);
  TimerSetScale(1, board->clock);
  EndEffect(&board->slow_object);
  HidePuzzleMark(board);
  SetEffectStrength(0, 0);
  SetEffectStrength(1, 0);
  UpdateScoreNumbers(board);
  board->objects->Update();

  // Card by card from the top down, one row to the right, the next to the left.
  constexpr uint32_t kColumns = BoardRow::kColumns;
  const uint32_t rows = board->rows.size();
  const auto total = static_cast<float>(kColumns * (rows + 1));
  uint32_t cards = 0;
  for (uint32_t row = rows; row--;) {
    for (uint32_t i = 0; i < kColumns; ++i) {
      BoardPiece* const piece = board->Cell(row, row % 2 ? kColumns - 1 - i : i);
      if (!piece) continue;
      const bool due = !(static_cast<float>(cards++) / total > progress);
      if (!due || piece->GetPosition().z == kAway) continue;
      PlayPlainEffect(board->clear_effect, piece->GetPosition());
      piece->SetPosition({kAway, kAway, kAway});
    }
  }
  board->objects->MoveNodes();
}

GUEST_FUNCTION(0x821201E8, UpdateBoardIntro);
GUEST_FUNCTION(0x821207C0, UpdateBoardClearOut);

}  // namespace tavrin
