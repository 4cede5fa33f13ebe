#include <algorithm>
#include <cmath>

#include "game/board/board_cursor.h"
#include "game/board/board_effects.h"
#include "game/board/board_slots.h"
#include "game/data/settings_object.h"
#include "game/display/screen_effects.h"
#include "game/engine/tuning_value.h"
#include "game/input/pad_state.h"
#include "game/render/camera.h"
#include "game/render/render_context.h"

// The right trigger slows the board's clock, for as long as its meter lasts.
namespace tavrin {
namespace {

constexpr title::Double kSlowest{0x820049D0}, kTriggerFactor{0x82008FD0};
constexpr title::Float kEffectSlope{0x82008FC8};

bool MaySlow(const BoardBase* board) { return board->input_enabled && board->slow_motion_enabled; }
float Trigger(const BoardBase* board) { return GetPadState(board->user)->right_trigger; }

// The meter pays for the time by which the clock fell behind, and refills while the trigger is
// free.
void UpdateMeter(BoardBase* board, double seconds) {
  const SettingsObject& settings = *GetSettings();
  const double played = TimerGetDelta(board->clock), lost = seconds - played;
  if (lost > 0) {
    board->slow_meter -= static_cast<float>(lost);
  } else if (!MaySlow(board) || Trigger(board) == 0) {
    const float meter =
        MulAdd(settings.slow_meter_refill, static_cast<float>(played), board->slow_meter);
    board->slow_meter = std::max(std::min<float>(meter, settings.slow_meter_seconds), 0.0f);
  }
}

double NextScale(BoardBase* board, double seconds) {
  const bool empty = !(board->slow_meter > 0);
  if (empty) EndEffect(&board->slow_object);
  double target = 1;
  if (MaySlow(board) && !empty) target = std::fma(1.0 - Trigger(board), +kTriggerFactor, +kSlowest);
  const double scale = TimerGetScale(board->clock);
  const double rate = GetSettings()->time_scale_rate;
  const double next = scale > target ? std::fma(-rate, seconds, scale)
                                     : std::min(std::fma(rate, seconds, scale), target);
  return std::clamp<double>(next, kSlowest, 1);
}

void PlaySlowEffects(BoardBase* board, double next) {
  const auto& effect = board->mode == BoardMode::kVersus
                           ? board->player_slow_effects[board->Player()]
                           : board->slow_effect;
  if (TimerGetScale(board->clock) == 1 && next < 1) {
    if (!effect) return;
    EndEffect(&board->slow_end_object);
    board->slow_object = SpawnObject<GameObject>(effect.get(), {});
  } else if (board->slow_trigger != 0 && Trigger(board) == 0 && board->slow_end_effect) {
    board->slow_end_object = board->slow_end_effect->Spawn({});
  }
}

// Covers the whole picture while any player's clock runs slower.
void ShowSlowContext(BoardBase* board) {
  if (!board->slow_context) return;
  const double slower = std::min(TimerGetScale(), TimerGetScale(Clock::kSecondPlayer));
  if (slower < 1) {
    board->slow_context->enabled = true;
    if (board->slow_object)
      board->slow_object->SetStrength((1 - static_cast<float>(slower)) * kEffectSlope);
  } else {
    board->slow_context->enabled = false;
  }
}

// The picture bends around the cursor.
void AimScreenEffect(const BoardBase* board) {
  if (!board->camera || !board->cursor) return;
  const Float3 seen = Project(board->cursor->GetPosition(), board->camera->view);
  const Float3 point = Project(seen, board->camera->projection);
  SetEffectTarget(board->Player(), {0.5f * (point.x + 1), 1 - 0.5f * (point.y + 1)});
}

const RefPtr<TuningValue>& SlowValue(const BoardBase* board) {
  return board->mode == BoardMode::kVersus ? board->player_slow_values[board->Player()]
                                           : board->slow_value;
}

}  // namespace

void BoardUpdateSlowMotion(BoardBase* board) {
  const Clock clock = board->clock;
  const double seconds = TimerGetRawDelta(clock);
  UpdateMeter(board, seconds);
  const double scale = NextScale(board, seconds);
  PlaySlowEffects(board, scale);
  ShowSlowContext(board);
  if (scale == 1) EndEffect(&board->slow_object);
  TimerSetScale(scale, clock);
  // The picture only bends when time is slow enough.
  SetEffectStrength(board->Player(), 1 - static_cast<float>(scale) * kEffectSlope);
  SetValue(SlowValue(board), board->GetSlowMeter());
  board->slow_trigger = Trigger(board);
  AimScreenEffect(board);
  const double now = board->Now();
  if (board->slow_time > now) board->slow_time = 0;
  if (TimerGetScale(clock) != 1) board->slow_time = now;
}

float BoardBase::GetSlowMeter() const { return slow_meter / GetSettings()->slow_meter_seconds; }

void BoardBase::SetSlowMeter(float part) { slow_meter = part * GetSettings()->slow_meter_seconds; }

GUEST_FUNCTION(0x82117878, BoardUpdateSlowMotion);
GUEST_ALIAS(0x821133E0, BoardGetSlowMeter, BoardBase::GetSlowMeter);
GUEST_ALIAS(0x82113418, BoardSetSlowMeter, BoardBase::SetSlowMeter);

}  // namespace tavrin
