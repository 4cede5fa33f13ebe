#include "game/board/goal.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "game/board/board_effects.h"
#include "game/board/chip_piles.h"
#include "game/board/hand_card_row.h"
#include "game/board/play_board.h"
#include "game/board/score_numbers.h"
#include "game/core/conversion.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/render/camera.h"
#include "game/scene/sound_emitter.h"
#include "game/scene/text_element.h"
#include "game/ui/countdown_node.h"

namespace tavrin {
namespace {

// The difficulties take turns.
struct Difficulty {
  uint32_t points;  // times the level
  title::Double seconds;
};
constexpr Difficulty kDifficulties[] = {
    {250, {0x8200CA78}}, {1000, {0x8200CA70}}, {2500, {0x8200CA68}}};

constexpr title::Float kFirstGoal{0x82008B30};  // as a share of a stage's time
constexpr title::Float kTickSpan{0x8200CB00};   // 1 / seconds of the longest goal
constexpr float kCardsOffset = 0.1f, kEffectOffset = 0.1f;

// The clock turns as it comes in, in steps of a sixtieth of a second. Then it bounces and wobbles.
constexpr float kFullCircle = 2 * std::numbers::pi_v<float>, kBounce = 0.1f;
constexpr title::Float kStep{0x82008B34}, kWobbleTime{0x82002D20}, kWobbleFrequency{0x8200C01C},
    kWobbleStart{0x82001950};

// The number of the goal that is due: there are two in a stage.
int32_t GoalNumber(const PlayBoard* board) {
  const float period = GetGameConfig()->stage_period;
  const auto played = static_cast<float>(
      TimerGetTime() - (static_cast<double>(kFirstGoal * period) + board->start_time));
  return ToWrapped<int32_t>(played / (period * 0.5f));
}

// Starts effects on the goal's chips, clock and cards.
void SpawnEffects(PlayBoard* board, const RefPtr<Definition> (&effects)[3]) {
  const SceneNode* const nodes[] = {board->chips.get(), board->goal_clock.get(),
                                    board->goal_cards.get()};
  for (int i = 0; i < 3; ++i)
    if (nodes[i]) PlayEffect(effects[i], nodes[i]->local.position());
}

RefPtr<GameObject> StartEffect(const PlayBoard* board, const RefPtr<Definition>& definition,
                               Float3 offset = {}) {
  if (!definition || !board->theme) return nullptr;
  return SpawnObject<GameObject>(definition.get(), board->theme->goal_position + offset);
}

uint32_t DifficultyOf(const PlayBoard* board) {
  return static_cast<uint32_t>(board->goal_number) % std::size(kDifficulties);
}

// The board's cards decide what is asked for, so a recording asks for the same.
void ChooseCards(PlayBoard* board) {
  const auto code = [&](int32_t i) -> uint32_t {
    return board->GetCardCode(board->goal_number + i);
  };
  const uint32_t group = DifficultyOf(board);
  if (group == 0)
    board->goal.SetThreeOfAKind(code(0), code(1));
  else if (group == 1)
    board->goal.SetFourOrFive(code(0), code(1));
  else
    board->goal.SetFlushStraightOrFullHouse(code(0), code(1), code(2));
}

void ShowGoal(PlayBoard* board) {
  ChooseCards(board);
  const SettingsObject* const settings = GetSettings();
  if (HandCardRow* const cards = board->goal_cards.get()) {
    cards->SetCards(board->goal.cards);
    cards->SetSuitSize(settings->goal_item_scale);
    cards->SetSuitPosition(settings->goal_item_offset);
  }
  if (board->goal_text) {
    board->goal_text->SetNumber(board->goal_points);
    board->goal_text->visible = true;
  }
  if (board->goal_clock) board->goal_clock->SetTimes(board->goal_start_time, board->goal_deadline);
  UpdateGoalClock(board);  // it may be drawn before the board's next frame
  if (!board->goal_run_effect) return;
  EndEffect(&board->goal_run);
  board->goal_run = StartEffect(board, board->goal_run_effect);
}

}  // namespace

void PlayBoard::StartGoal() {
  goal_start_time = TimerGetTime();
  goal_number = GoalNumber(this);
  const Difficulty& difficulty = kDifficulties[DifficultyOf(this)];
  goal_points = static_cast<int32_t>(level * difficulty.points);
  goal_deadline = goal_start_time + difficulty.seconds;
  statistics.Add(kStatGoals, 1);
  StartEffect(this, goal_start_effect);
  ShowGoal(this);
}

void ClearGoal(PlayBoard* board) {
  EndEffect(&board->goal_run);
  board->goal_deadline = 0;
  board->goal_points = 0;
  if (board->chips) board->chips->SetValue(0);
  board->goal.cards.clear();
  if (board->goal_clock) board->goal_clock->SetTimes(0, 0);
  if (board->goal_text) board->goal_text->visible = false;
}

void RestoreGoal(PlayBoard* board) {
  if (board->goal_deadline != 0) return ShowGoal(board);
  ClearGoal(board);
  if (board->goal_cards) board->goal_cards->ClearCards();
}

void PlayBoardGoalCompleted(PlayBoard* board) {
  SpawnEffects(board, board->goal_met_effects);
  const int32_t points = board->goal_points;
  if (board->stage_camera && board->theme)
    AddScoreNumber(board, points,
                   ProjectToScreen(*board->stage_camera, board->theme->anchor_position));
  ClearGoal(board);
  board->SetScore(board->score + points);
  if (board->goal_cards) board->goal_cards->ClearCards();
}

void PlayBoardGoalExpired(PlayBoard* board) {
  SpawnEffects(board, board->goal_missed_effects);
  ClearGoal(board);
  if (board->goal_cards) board->goal_cards->SendBack();
}

void PlayBoardSpawnGoalEffect(PlayBoard* board) {
  StartEffect(board, board->goal_hand_effect, {0, 0, kEffectOffset});
}

void PlaceGoalCards(PlayBoard* board) {
  const ThemeRecord* const theme = board->theme;
  if (!theme || !board->goal_cards) return;
  Matrix place = kIdentity;
  place.Scale(theme->goal_scale);
  place.position() = theme->goal_position + Float3{0, 0, kCardsOffset};
  board->goal_cards->SetLocal(place);
}

void UpdateGoalClock(PlayBoard* board) {
  const ThemeRecord* const theme = board->theme;
  if (!theme || !board->goal_clock) return;
  const auto age = static_cast<float>(TimerGetTime() - board->goal_start_time);
  const auto steps = static_cast<float>(std::max(+theme->goal_timer_steps, 1u));
  const float entrance = age / (kStep * steps);
  float turn = entrance, bounce = 0, wobble = 1;
  if (entrance > 1) {
    turn = 1;
    bounce = std::min((entrance - 1) * 2, 1.0f);
    const auto phase = static_cast<float>(
        ToInt(static_cast<float>(GetSettings()->goal_timer_steps) * kWobbleStart));
    const float time = kWobbleFrequency * MulAdd(kWobbleTime, age, phase);
    const float angle = time * (time * theme->goal_wobble_rate);
    wobble = MulAdd(-theme->goal_wobble_amount, std::sin(angle), 1);
  }
  Matrix matrix = kFacingViewer;
  matrix.Rotate({0, 1, 0}, turn * kFullCircle);
  const float swing = std::sin(bounce * kFullCircle) * (1 - bounce);
  matrix.Scale(MulAdd(wobble, turn, kBounce * swing));
  matrix.position() = theme->goal_position + Float3(theme->goal_timer_offset);
  board->goal_clock->SetLocal(matrix);
}

void UpdateGoalTick(PlayBoard* board) {
  const double now = TimerGetTime(), start = board->goal_start_time;
  const GameConfig* const config = GetGameConfig();
  const float slow = config->goal_signal_start, fast = config->goal_signal_end;
  const bool has_begun = board->running && start < now;
  if (has_begun && start >= now - TimerGetDelta()) {
    if (!board->goal_tick_sound) return;
    EndEffect(&board->goal_tick);
    board->goal_tick = board->goal_tick_sound->Spawn({});
    if (board->goal_tick)
      static_cast<SoundEmitter*>(board->goal_tick.get())->repeat_interval = slow;
  } else if (has_begun && board->goal_deadline > now) {
    if (!board->goal_tick) return;
    const float left = kTickSpan * static_cast<float>(board->goal_deadline - now);
    static_cast<SoundEmitter*>(board->goal_tick.get())->repeat_interval =
        fast + (slow - fast) * left;
  } else {
    EndEffect(&board->goal_tick);
  }
}

GUEST_ALIAS(0x82131400, PlayBoardStartGoal, PlayBoard::StartGoal);
GUEST_FUNCTION(0x821305B0, PlayBoardGoalCompleted);
GUEST_FUNCTION(0x821303D8, PlayBoardGoalExpired);
GUEST_FUNCTION(0x82130240, PlayBoardSpawnGoalEffect);
GUEST_ALIAS(0x8212BAB0, UpdateGoalTimerNode, UpdateGoalClock);
GUEST_ALIAS(0x82131828, PlayBoardUpdateGoalSignal, UpdateGoalTick);

}  // namespace tavrin
