#include "game/screens/play/tutorial_steps.h"

#include <algorithm>
#include <cmath>

#include "game/board/board_effects.h"
#include "game/board/play_board.h"
#include "game/core/conversion.h"
#include "game/data/game_config.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/scene/resource_node.h"
#include "game/scene/sound_emitter.h"
#include "game/ui/display_panel.h"

namespace tavrin {
namespace {

constexpr title::Text kExitScreen{0x82015EC8};
constexpr title::Double kShortestStep{0x82005580};  // seconds
constexpr title::Float kMarkerHeight{0x820151B0};   // over its card

// Null if the lesson has no such step.
TutorialStep* GetStep(const TutorialScreen* screen, int64_t index) {
  if (screen->lesson >= screen->lessons.size()) return nullptr;
  const TutorialLesson& steps = screen->lessons[screen->lesson];
  return 0 <= index && index < steps.size() ? &steps[static_cast<uint32_t>(index)] : nullptr;
}
TutorialStep* GetStep(const TutorialScreen* screen) { return GetStep(screen, screen->step); }
TutorialStep* GetNextStep(const TutorialScreen* screen) {
  return GetStep(screen, screen->step + int64_t{1});
}

bool IsSpeaking(const GameObject* speech) {
  return speech && speech->table == guest::virtual_table<SoundEmitter>.address() &&
         static_cast<const SoundEmitter*>(speech)->IsPlaying();
}

void TutorialStepSetActive(TutorialStep* step, bool active, bool speaks) {
  if (step->panel) step->panel->SetShown(active);
  if (!speaks) return;
  if (!active) return EndEffect(&step->speech);
  step->start_time = TimerNowSeconds();
  if (step->voice) step->speech = step->voice->Spawn({});
}

bool TutorialStepIsFinished(TutorialStep* step) {
  return !(TimerNowSeconds() - step->start_time < kShortestStep) && !IsSpeaking(step->speech.get());
}
bool TutorialCurrentStepFinished(TutorialScreen* screen) {
  TutorialStep* const step = GetStep(screen);
  return step && screen->speaks && TutorialStepIsFinished(step);
}

bool TutorialIsLastStep(TutorialScreen* screen) { return !GetNextStep(screen); }

// Whether the next step needs nothing from the player to begin.
bool TutorialNextStepKeepsBoard(TutorialScreen* screen) {
  const TutorialStep *const step = GetStep(screen), *const next = GetNextStep(screen);
  return step && next && step->board.Equals(next->board) && step->condition == next->condition;
}

bool TutorialNextStepConditionMet(TutorialScreen* screen) {
  const TutorialStep* const next = GetNextStep(screen);
  if (!next || TutorialNextStepKeepsBoard(screen)) return false;
  switch (next->condition) {
    case StepCondition::kBoard:
      return screen->board->TakeSnapshot()->Equals(next->board);
    case StepCondition::kStackHeight:
      return screen->board->StackHeight() >= static_cast<float>(next->stack_height);
    default:
      return false;
  }
}

void PlaceMarker(TutorialScreen* screen, const TutorialStep* step) {
  ResourceNode* const marker = screen->marker.get();
  if (!marker) return;
  const auto [column, row] = Float2(step->marker_cell);
  marker->visible = !(column < 0);
  if (!marker->visible) return;
  const Float3 card = screen->board->CellPosition(ToInt(row), ToInt(column));
  marker->SetPosition(card + Float3{0, 0, kMarkerHeight});
}

void BeginNextStep(TutorialScreen* screen, int32_t index) {
  if (TutorialStep* const before = GetStep(screen))
    TutorialStepSetActive(before, false, screen->speaks);
  screen->step = index;
  TutorialStep* const step = GetStep(screen);
  if (!step) return;
  TutorialStepSetActive(step, true, screen->speaks);
  PlayBoard* const board = screen->board;
  board->stick_enabled = step->left_stick;
  board->stick_swap_enabled = step->right_stick;
  board->crush_enabled = step->button_a;
  board->slow_motion_enabled = step->slow_motion;
  board->raise_enabled = step->raise_rows;
  board->pad_enabled = step->direction_pad;
  board->button_swap_enabled = step->side_buttons;
  PlaceMarker(screen, step);
}

// Goes to a step without the player's moves, by putting the board into its position.
void SkipToStep(TutorialScreen* screen, int32_t index) {
  screen->board->RestorePosition(GetStep(screen, index)->board);
  BeginNextStep(screen, index);
}

void PulsePrompt(TutorialScreen* screen) {
  if (!screen->prompt) return;
  float scale = 1;
  if (TutorialNextStepKeepsBoard(screen) || TutorialIsLastStep(screen)) {
    const GameConfig* const config = GetGameConfig();
    const double angle = config->prompt_pulse_rate * TimerNowSeconds();  // after weeks, too
    scale += config->prompt_pulse_amount * static_cast<float>(std::sin(angle));
  }
  screen->prompt->SetScale(scale);
}

void TutorialUpdateProgress(TutorialScreen* screen) {
  uint32_t done = std::max<int32_t>(screen->step, 0), all = 0;
  for (uint32_t i = 0; i < screen->lessons.size(); ++i) {
    const uint32_t steps = screen->lessons[i].size();
    if (i < screen->lesson) done += steps;
    all += steps;
  }
  if (all > 1 && screen->progress_value)
    screen->progress_value->Set(static_cast<double>(done) / (all - 1));
}

void GoToLesson(TutorialScreen* screen, uint32_t lesson) {
  if (TutorialStep* const step = GetStep(screen))
    TutorialStepSetActive(step, false, screen->speaks);
  screen->lesson = lesson;
  TutorialStartLesson(screen);
}
void TutorialScreenNextLesson(TutorialScreen* screen) {
  if (screen->lesson < screen->lessons.size()) GoToLesson(screen, screen->lesson + 1);
}
void TutorialScreenPreviousLesson(TutorialScreen* screen) {
  if (screen->lesson != 0u) GoToLesson(screen, screen->lesson - 1);
}

}  // namespace

void TutorialStartLesson(TutorialScreen* screen) {
  if (screen->lesson >= screen->lessons.size()) {
    if (screen->exit_screen.empty()) return TutorialScreenGoBack(screen);
    return ShowScreenByName(screen->exit_screen.c_str());
  }
  screen->step = -1;
  const TutorialStep* const first = GetNextStep(screen);
  if (!first) return;
  PlayBoard* const board = screen->board;
  board->RestorePosition(first->board);
  board->stick_enabled = board->stick_swap_enabled = board->crush_enabled =
      board->slow_motion_enabled = board->raise_enabled = board->pad_enabled =
          board->button_swap_enabled = false;
}

void TutorialScreenAdvanceSteps(TutorialScreen* screen) {
  if (screen->lesson >= screen->lessons.size()) return;
  PulsePrompt(screen);
  const bool finished = TutorialCurrentStepFinished(screen);
  if (finished && TutorialIsLastStep(screen))
    TutorialScreenNextLesson(screen);
  else if ((finished && TutorialNextStepKeepsBoard(screen)) || TutorialNextStepConditionMet(screen))
    BeginNextStep(screen, screen->step + 1);
  screen->board->input_enabled = true;
  TutorialUpdateProgress(screen);
}

void TutorialNextStep(TutorialScreen* screen) {
  if (TutorialIsLastStep(screen)) return TutorialScreenNextLesson(screen);
  SkipToStep(screen, screen->step + 1);
}
void TutorialPreviousStep(TutorialScreen* screen) {
  if (screen->step > 0 && GetStep(screen))
    SkipToStep(screen, screen->step - 1);
  else if (screen->step == 0)
    TutorialScreenPreviousLesson(screen);
}

void EndAllSteps(TutorialScreen* screen) {
  for (const TutorialLesson& lesson : screen->lessons)
    for (TutorialStep& step : lesson) TutorialStepSetActive(&step, false, screen->speaks);
}

void TutorialScreenGoBack(TutorialScreen* screen) {
  if (screen->return_screen) return ShowScreen(screen->return_screen);
  ShowScreenByName(kExitScreen);
  if (const RefPtr<ScreenBase> shown = GetShownScreen()) shown->return_screen.Reset();
}

GUEST_FUNCTION(0x82166CB8, TutorialStartLesson);
GUEST_FUNCTION(0x821695A0, TutorialScreenAdvanceSteps);
GUEST_FUNCTION(0x82166AA8, TutorialStepSetActive);
GUEST_FUNCTION(0x82165798, TutorialStepIsFinished);
GUEST_FUNCTION(0x82165830, TutorialIsLastStep);
GUEST_FUNCTION(0x821658A0, TutorialNextStepKeepsBoard);
GUEST_FUNCTION(0x82165AE0, TutorialCurrentStepFinished);
GUEST_FUNCTION(0x82165BB0, TutorialNextStepConditionMet);
GUEST_FUNCTION(0x82165E58, TutorialUpdateProgress);
GUEST_FUNCTION(0x82167AF0, TutorialNextStep);
GUEST_FUNCTION(0x821681F0, TutorialPreviousStep);
GUEST_FUNCTION(0x82167828, TutorialScreenNextLesson);
GUEST_FUNCTION(0x82167988, TutorialScreenPreviousLesson);
GUEST_FUNCTION(0x82166BC0, TutorialScreenGoBack);

}  // namespace tavrin
