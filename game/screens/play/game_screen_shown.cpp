#include "console/gamepad.h"
#include "console/notify.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/display/frame_presenter.h"
#include "game/display/screen_effects.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/engine/name_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/input/motors.h"
#include "game/match/match_session.h"
#include "game/render/render_context.h"
#include "game/screens/play/game_screen_parts.h"
#include "game/sound/sound_group.h"
#include "game/ui/item_list.h"
#include "game/ui/text_grid.h"

// How the play screen appears, disappears, and is covered by other screens.
namespace tavrin {
namespace {

using console::Notification;

constexpr title::Text kPuzzlePauseScreen{0x8201227C}, kAfterOfferScreen{0x82012930};
constexpr int32_t kPuzzleLeaderboard = 7;

bool PadAnswers() {
  console::ControllerState state;
  return console::GetControllerState(GetActiveUserIndex(), &state) == console::kSuccess;
}

// Whether the player is looking at the offer that appears between two games.
bool IsOfferActive() {
  const auto offer = FindRegisteredObject(kOfferScreen);
  return offer && offer.get() == GetActiveScreen().get();
}

// Whether the player comes for a new game, which may be before the last one has faded out.
bool BeginsAnew(GameScreen* screen) {
  if (screen->state == PlayState::kReady || screen->state == PlayState::kResults) return true;
  const RefPtr<ScreenBase> before = GetActiveScreen();
  return before && !IsInReturnChain(before->parent ? before->parent.get() : before.get(), screen);
}

// Ends what is left of the last game, and gets ready for the next one.
void BeginAnew(GameScreen* screen) {
  if (screen->CurrentChild()) screen->CloseChildren();
  screen->board->Stop();
  screen->OnLeave();
  ShowPresenterOverlay();
  screen->return_target = true;             // leaving the last game has cleared it
  screen->state.value = PlayState::kReady;  // the set-up does nothing while a game runs
  screen->Start();
}

}  // namespace

void HideResults(GameScreen* screen) {
  SetValue(screen->results_value, false);
  SetValue(GetOrCreateTuningValue(kBestGameValue), false);
  SetValue(screen->unused_5452, false);
  if (screen->results_context) screen->results_context->enabled = false;
  if (screen->results_list) screen->results_list->SetShown(false);
}

void GameScreenOnEnter(GameScreen* screen) {
  if (screen->board && !screen->IsMatch() && BeginsAnew(screen)) BeginAnew(screen);
  if (screen->mode == PlayMode::kPuzzles) *kLeaderboardOfGame = kPuzzleLeaderboard;
  screen->ShowState();
  ShowSigns(false);
  screen->SetViewVisible(true);
}

void GameScreen::Restart() {
  // The set-up does nothing while a game runs, so this ends the old one first.
  state.value = PlayState::kReady;
  Start();
  HideResults(this);
  PlayBoard* const board = this->board;
  board->StartClock();
  SetState(PlayState::kDealing);  // a recording then sets its own clock and level
  start_time = board->start_time;
  GameScreenNextTheme(this);
  curtain_time = theme_end_time;
  HidePresenterOverlay();
  SetValue(ready_value, false);
  SetViewVisible(true);
}

void GameScreenOnLeave(GameScreen* screen) {
  screen->sign_in_shown = false;
  const bool goes_on = IsInReturnChain(GetShownScreen().get(), screen);
  if (screen->board && !goes_on) screen->board->Stop();
  screen->SetViewVisible(false);
  HideResults(screen);
  EndMusicUnlessPaused(screen->music.get());
  for (const auto& value :
       {screen->play_value, screen->goals_value, screen->puzzle_value, screen->classic_value,
        screen->endless_value, screen->warning_value, screen->standings_value, screen->ready_value})
    SetValue(value, false);
  // If another game follows, this is already its loading picture.
  const RefPtr<ScreenBase> next = GetShownScreen();
  if (!next || !next->KeepsScene()) HidePresenterOverlay();
  PadStopAllVibration();
  SetEffectStrength(0, 0);
  SetEffectStrength(1, 0);
  TimerSetScale(1);
  TimerSetScale(1, Clock::kSecondPlayer);
  // The menus need the game's clock, which may still be paused.
  if (GetActiveGameScreen() == screen && !goes_on) TimerResume();
  *kLeaderboardOfGame = 0;
}

void GameScreen::SetViewVisible(bool visible) {
  if (scenery) scenery->SetShown(visible);
  if (board) board->SetShown(visible);
  ShowContext(kPiecesContext, visible);
  ShowContext(kMarkersContext, visible);
  if (!IsMatch()) return;
  if (const auto match = FindMatchSession()) match->SetStandingsVisible(visible);
}

void GameScreenOnCovered(GameScreen* screen) {
  PadStopAllVibration();
  if (!screen->IsMatch()) TimerPause();
  ShowContext(kCursorContext, false);
}

void GameScreenOnUncovered(GameScreen* screen) {
  screen->OnShown();
  screen->resume_requested = true;
  ShowContext(kCursorContext, screen->state != PlayState::kResults);
  if (screen->music && screen->music->paused) screen->music->SetPaused(false);
}

void GameScreenRequestPause(GameScreen* screen) { screen->pause_requested = true; }

void GameScreenPause(GameScreen* screen) {
  const bool puzzle = screen->mode == PlayMode::kPuzzles && !screen->board->IsReplay();
  screen->OpenChild(puzzle ? kPuzzlePauseScreen : kPauseScreen);
  if (!screen->IsMatch()) TimerPause();
  if (screen->music) screen->music->SetPaused(true);
  screen->pause_requested = false;
}

void GameScreenQuitToMenu(GameScreen* screen) { QuitToMainMenu(screen); }

void GameScreenTransitionOut(GameScreen* screen, float progress) {
  for (const auto& value : {screen->play_value, screen->goals_value, screen->puzzle_value,
                            screen->classic_value, screen->endless_value, screen->results_value})
    SetValue(value, false);
  if (MoveCurtain(screen->curtain.get(), progress)) screen->SetViewVisible(false);
  if (screen->results_list) screen->results_list->SetShown(false);
  if (screen->statistics) screen->statistics->SetOpacity(1 - progress);
}

// Puzzles are recorded if the configuration says so.
void GameScreenOnStateChanged(GameScreen* screen, PlayState now) {
  if (screen->mode != PlayMode::kPuzzles || !GetGameConfig()->record_levels) return;
  if (now == PlayState::kDealing) screen->board->StartRecording();
  if (now != PlayState::kClosing) return;
  screen->board->StopRecording();
  screen->OpenChild(kDeviceScreen);
}

void GameScreenOnNotification(GameScreen* screen, uint32_t id, uint32_t parameter) {
  const bool playing = screen->state == PlayState::kPlaying;
  const bool dealing = screen->state == PlayState::kDealing;
  const bool covered = TimerIsPaused() || screen->CurrentChild();  // matches go on under a pause
  switch (static_cast<Notification>(id)) {
    case Notification::kInputDevices:
      if (playing && !PadAnswers() && !covered) screen->Pause();
      break;
    case Notification::kSystemUi:
      if ((playing || dealing) && parameter && !covered) screen->Pause();
      break;
    case Notification::kConnection:
      screen->sign_in_shown = false;
      break;
    case Notification::kContentInstalled:
      if (IsOfferActive()) GetShownScreen()->PopChild();
      break;
    default:
      break;
  }
}

void GameScreenSwitchAway(GameScreen* screen) {
  if (IsOfferActive()) screen->ReplaceChild(kAfterOfferScreen);
}

GUEST_ALIAS(0x821572E0, GameScreenEnter, GameScreenOnEnter);
GUEST_ALIAS(0x82156CA0, GameScreenRestart, GameScreen::Restart);
GUEST_ALIAS(0x82157340, GameScreenLeave, GameScreenOnLeave);
GUEST_ALIAS(0x82155B98, GameScreenSetViewVisible, GameScreen::SetViewVisible);
GUEST_ALIAS(0x821559D8, GameScreenDeactivate, GameScreenOnCovered);
GUEST_ALIAS(0x82155AB8, GameScreenActivate, GameScreenOnUncovered);
GUEST_FUNCTION(0x82151908, GameScreenRequestPause);
GUEST_FUNCTION(0x82152360, GameScreenPause);
GUEST_ALIAS(0x82151918, GameScreenQuitToScreen, GameScreenQuitToMenu);
GUEST_ALIAS(0x82155D90, GameScreenCloseFade, GameScreenTransitionOut);
GUEST_ALIAS(0x82151880, GameScreenBoardEvent, GameScreenOnStateChanged);
GUEST_FUNCTION(0x821541B8, GameScreenOnNotification);
GUEST_FUNCTION(0x821543E0, GameScreenSwitchAway);

}  // namespace tavrin
