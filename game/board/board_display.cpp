#include <cmath>

#include "game/board/board_cursor.h"
#include "game/board/board_effects.h"
#include "game/board/board_piece.h"
#include "game/board/board_slots.h"
#include "game/board/floating_number_label.h"
#include "game/core/conversion.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/display/screen_effects.h"
#include "game/engine/tuning_value.h"
#include "game/profile/achievements.h"
#include "game/render/render_context.h"
#include "game/scene/screen_context.h"
#include "game/scene/text_element.h"

// What the interface shows of a board: its values are tuning values, which layouts find by name.
namespace tavrin {
namespace {

// Two players at one console have values of their own.
void Show(const BoardBase* board, const RefPtr<TuningValue>& value,
          const RefPtr<TuningValue> (&of_players)[2], double number) {
  SetValue(board->mode == BoardMode::kVersus ? of_players[board->Player()] : value, number);
}

}  // namespace

void BoardBase::SetCrushProgress(uint32_t progress) {
  crush_progress = progress;
  const uint32_t step = std::max(+GetGameConfig()->removals_per_step, 1u);
  Show(this, crush_progress_value, player_progress_values,
       static_cast<float>(progress) / static_cast<float>(step));
}

void BoardBase::SetCrushes(uint32_t crushes) {
  this->crushes = crushes;
  Show(this, crushes_value, player_crushes_values, crushes);
}

void BoardBase::SetLevel(uint32_t level) {
  this->level = level;
  SetValue(level_value, level);
}

void BoardSetTextAlpha(BoardBase* board, float alpha) {
  board->text_alpha = alpha;
  for (const auto& label : board->labels)
    if (label && label->element) label->element->colour = Colour{1, 1, 1, alpha};
}

void BoardSetScore(BoardBase* board, uint32_t score) {
  constexpr uint32_t kMillion = 1'000'000;
  if (board->mode == BoardMode::kNormal && board->score <= kMillion && score > kMillion &&
      !board->IsReplay())
    AwardAchievementAsync(kAwardMillionPoints);
  if (score != board->score) {
    board->score = score;
    board->score_time = board->Now();
  }
  UpdateShownScore(board);
}

void UpdateShownScore(BoardBase* board) {
  constexpr title::Float kRollRate{0x82001958};  // of the difference, per second
  const uint32_t shown = board->shown_score, score = board->score;
  const float elapsed = static_cast<float>(board->Now() - board->score_time);
  const float difference = static_cast<float>(score) - static_cast<float>(shown);
  if (const int32_t step = ToInt(kRollRate * difference * elapsed); shown != score && step != 0) {
    const uint32_t next = static_cast<int32_t>(shown) < -int64_t{step} ? 0 : shown + step;
    board->shown_score = step > 0 ? std::min(next, score) : next;
    board->score_time = board->Now();
  }
  SetValue(board->score_value, board->shown_score);
}

void PulseDangerColumns(BoardBase* board) {
  if (!board->theme || board->mode == BoardMode::kPuzzle || board->mode == BoardMode::kEndless)
    return;
  const SettingsObject& settings = *GetSettings();
  const float time = static_cast<float>(board->Now()) * settings.danger_pulse_speed;
  for (uint32_t column = 0; column < BoardRow::kColumns; ++column) {
    if (!(board->theme->warn_height < board->ColumnHeight(column))) continue;
    for (const BoardRow& row : board->rows) {
      BoardPiece* const piece = row.cells[column];
      if (!piece || !piece->CanMatch()) continue;
      // The wave runs up the column.
      const float phase = time + piece->GetPosition().y * settings.danger_pulse_phase;
      const float wave = static_cast<float>(std::sin(static_cast<double>(phase)));
      piece->GetNode()->local.Scale(1 - settings.danger_pulse_amount * ((wave + 1) * 0.5f));
    }
  }
}

void BoardBase::StartClock() {
  constexpr title::Float kFirstLevel{0x82008B2C};
  const float period = GetGameConfig()->stage_period;
  const double now = Now();
  start_time = now;
  chain_time = 0;
  next_level_time = now + kFirstLevel * period;
  end_time = now + period;
  SetLevel(start_level);
  Show(this, slow_value, player_slow_values, GetSlowMeter());
}

void BoardBase::EndGame() {
  if (cursor_context) cursor_context->enabled = false;
  end_frame = TimerGetFrameCount(clock);
  running = false;
}

void BoardSetShown(BoardBase* board, bool shown) {
  board->objects->SetVisible(shown);
  for (const auto& label : board->labels)
    if (label && label->element) label->element->visible = shown;
  if (board->cursor) board->cursor->SetVisible(shown);
  SetEffectStrength(0, 0);
  SetEffectStrength(1, 0);
  HidePuzzleMark(board);
}

GUEST_ALIAS(0x82114C60, ShowScaledValue, BoardBase::SetCrushProgress);
GUEST_ALIAS(0x82114D30, ShowPlainValue, BoardBase::SetCrushes);
GUEST_ALIAS(0x821142C8, BoardSetLevel, BoardBase::SetLevel);
GUEST_FUNCTION(0x821139B0, BoardSetTextAlpha);
GUEST_FUNCTION(0x82118168, BoardSetScore);
GUEST_FUNCTION(0x82115CB8, UpdateShownScore);
GUEST_FUNCTION(0x82117608, PulseDangerColumns);
GUEST_ALIAS(0x82114E08, BoardStartPlayClock, BoardBase::StartClock);
GUEST_ALIAS(0x821147D0, BoardHide, BoardBase::EndGame);
GUEST_FUNCTION(0x82117FF0, BoardSetShown);

}  // namespace tavrin
