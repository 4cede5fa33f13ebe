#include <algorithm>

#include "game/board/board_effects.h"
#include "game/board/card.h"
#include "game/board/chip_piles.h"
#include "game/board/goal.h"
#include "game/board/play_board_slots.h"
#include "game/board/score_numbers.h"
#include "game/core/number_text.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/tuning_value.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/scene/sound_emitter.h"
#include "game/sound/sound_system.h"
#include "game/ui/countdown_node.h"

namespace tavrin {
namespace {

constexpr uint32_t kPointsPerCrush = 1000;  // for each one left when a puzzle is solved

// Runs in the frame in which the game ended.
void FinishGame(PlayBoard* board) {
  if (board->mode != BoardMode::kNormal) {
    board->statistics[kStatResult] = kResultOver;
    return;
  }
  if (board->IsReplay()) return;
  AddCredits(board->score);
  StartSaveWorker();
}

void CountFrame(PlayBoard* board) {
  if (board->mode != BoardMode::kPuzzle && board->mode != BoardMode::kEndless)
    board->statistics[kStatLevel] = +board->level;
  if (board->chain_hands >= 2u)
    ++board->statistics[kStatHandsAtOnce + std::min<uint32_t>(board->chain_hands, 6) - 2];
}

float Between(float from, float to, float share) { return from + (to - from) * share; }

// A warning sound grows with the stack, and the others get quieter.
void UpdateHeightEffects(PlayBoard* board) {
  if (board->mode == BoardMode::kPuzzle || board->mode == BoardMode::kEndless || !board->theme)
    return;
  const float height = board->StackHeight(), volume = GetSettings()->effects_volume;
  const float low = board->theme->warn_height, high = board->theme->stack_limit;
  auto& sound = board->stack_high;
  if (!board->running || height < low) {
    if (sound) sound->Deactivate();
    sound.Reset();
    SoundSetEffectsVolume(volume);
    return;
  }
  const float level = high > low ? std::min((height - low) / (high - low), 1.0f) : 1;
  const GameConfig* const config = GetGameConfig();
  if (board->stack_high_sound) {
    if (!sound) {
      sound = new SoundEmitter(static_cast<SoundEmitterDefinition*>(board->stack_high_sound.get()));
      if (sound) sound->Start();
    }
    if (sound) {
      sound->repeat_interval =
          Between(config->height_sound_a_from, config->height_sound_a_to, level);
      sound->volume = Between(config->height_sound_b_from, config->height_sound_b_to, level);
    }
  }
  SoundSetEffectsVolume(Between(volume, config->top_effects_volume, level));
}

// Updates what stands around the board.
void UpdateDisplays(PlayBoard* board) {
  const ThemeRecord* const theme = board->theme;
  PlaceGoalCards(board);
  if (board->goal_deadline != 0 && board->goal_deadline <= TimerGetTime())
    PlayBoardGoalExpired(board);
  if (board->chips) {
    board->chips->SetValue(board->goal_points);
    if (theme) board->chips->SetPosition(theme->anchor_position);
  }
  UpdateGoalClock(board);
  UpdateHeightEffects(board);
  UpdateGoalTick(board);
}

// Whether only special cards are left. The row that comes in doesn't count.
bool IsSolved(const PlayBoard* board) {
  for (uint32_t row = 1; row <= BoardBase::kTopRow; ++row)
    for (uint32_t column = 0; column < BoardRow::kColumns; ++column)
      if (const BoardPiece* const piece = board->Cell(row, column))
        if (static_cast<const Card*>(piece)->GetCode() != CardValue::kSpecialCode) return false;
  return true;
}

void FinishPuzzle(PlayBoard* board) {
  if (GetPuzzle(board->puzzle)) {
    const uint32_t crushes = board->crushes;
    board->SetScore(board->score + kPointsPerCrush * crushes);
    const SettingsObject* const settings = GetSettings();
    const Float2 first = settings->indicator_position;
    const float step = settings->indicator_spacing;
    for (uint32_t i = 0; i < crushes; ++i)
      AddScoreNumber(board, kPointsPerCrush, {first.x + step * static_cast<float>(i), first.y, 0});
    if (board->puzzle_score_value)
      FormatNumberForRegion(static_cast<int32_t>(board->score),
                            board->puzzle_score_value->text.data());
    const uint32_t best = GetPuzzleScore(board->puzzle);
    PlayEffect(best != 0 && best < board->score ? board->new_best_effect : board->solved_effect);
    if (!board->IsReplay()) RaisePuzzleScore(board->puzzle, board->score);
  }
  board->EndGame();
}

}  // namespace

void PlayBoardUpdate(PlayBoard* board, uint32_t /*frame*/) {
  HandleBoardEditorInput(board);
  UpdateBoardFrame(board);
  if (board->end_frame == TimerGetFrameCount(board->clock)) FinishGame(board);
  CountFrame(board);
  if (board->mode != BoardMode::kVersus) UpdateDisplays(board);
  if (board->mode == BoardMode::kPuzzle) {
    if (board->running && IsSolved(board)) FinishPuzzle(board);
    board->NotePosition();
  }
  UpdateScoreNumbers(board);
}

void PlayBoard::Stop() {
  running = false;
  if (goal_clock) goal_clock->SetTimes(0, 0);
  UpdateHeightEffects(this);
  UpdateGoalTick(this);
}

GUEST_FUNCTION(0x82134B00, PlayBoardUpdate);
GUEST_FUNCTION(0x82131A38, UpdateHeightEffects);

}  // namespace tavrin
