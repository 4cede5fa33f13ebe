#include "console/gamepad.h"
#include "console/notify.h"
#include "console/text.h"
#include "console/user.h"
#include "game/board/play_board.h"
#include "game/display/screen_effects.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/frontend/developer_keys.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"
#include "game/input/motors.h"
#include "game/input/pad_state.h"
#include "game/render/render_context.h"
#include "game/scene/camera_move.h"
#include "game/screens/play/versus_screen_parts.h"
#include "game/sound/sound_group.h"
#include "game/ui/item_list.h"

// How the screen for two players appears, disappears, and is covered by other screens.
namespace tavrin {
namespace {

using console::Notification;

constexpr title::Text kQuitCommand{0x820057C8};
constexpr title::Global<Be<bool>> kWireframe{0x826F342C};

bool IsRunning(const VersusScreen* screen) {
  return screen->state == PlayState::kDealing || screen->state == PlayState::kPlaying;
}

bool PadsAnswer(const VersusScreen* screen) {
  console::ControllerState state;
  return console::GetControllerState(screen->users[0], &state) == console::kSuccess &&
         console::GetControllerState(screen->users[1], &state) == console::kSuccess;
}

void ResumeClocks() {
  TimerResume();
  TimerResume(Clock::kSecondPlayer);
}

}  // namespace

void VersusSetSceneShown(VersusScreen* screen, bool shown) {
  if (screen->scenery) screen->scenery->SetShown(shown);
  for (const char* const context : {kPiecesContext, kMarkersContext, kPlayScene})
    ShowContext(context, shown);
  for (PlayBoard* const board : screen->boards)
    if (board) board->SetShown(shown);
}

void VersusOnEnter(VersusScreen* screen) {
  SetValue(GetOrCreateTuningValue(kNeedsPlayer), 0);
  CameraMoveSetEnabled(false);
  ShowEffectVisuals(true);
  VersusSetSceneShown(screen, true);
  // Both players can use the menus that open on top.
  for (const int32_t user : screen->users)
    if (user != -1 && user != static_cast<int32_t>(GetActiveUserIndex())) SetInputFocusPad(user);
  console::SetPlayers(screen, console::Players::kTwoPlay);
  screen->OnShown();
}

void VersusOnLeave(VersusScreen* screen) {
  PadStopAllVibration();
  ShowEffectVisuals(false);
  VersusSetSceneShown(screen, false);
  CameraMoveSetEnabled(true);
  EndMusicUnlessPaused(screen->music.get());
  HideVersusResults(screen);
  for (const int player : {0, 1}) SetEffectStrength(player, 0);
  for (const Clock clock : {Clock::kGame, Clock::kSecondPlayer}) TimerSetScale(1, clock);
  SetValue(screen->play_value, false);
  console::SetPlayers(screen, console::Players::kOne);
}

void VersusPause(VersusScreen* screen) {
  if (!HasPlayers(screen)) return;
  screen->OpenChild(kPauseScreen);
  if (screen->music) screen->music->SetPaused(true);
  ShowContext(kCursorContext, false);
}

void VersusOnCovered(VersusScreen*) {
  PadStopAllVibration();
  TimerPause();
  TimerPause(Clock::kSecondPlayer);
}

void VersusOnUncovered(VersusScreen* screen) {
  screen->OnShown();
  ResumeClocks();
  ShowContext(kCursorContext, true);
  if (screen->music) screen->music->SetPaused(false);
  SetValue(screen->play_value, screen->state == PlayState::kPlaying);
}

void VersusTransitionOut(VersusScreen* screen, float progress) {
  if (TimerIsPaused()) ResumeClocks();
  if (MoveCurtain(screen->curtain.get(), progress)) VersusSetSceneShown(screen, false);
  HideVersusResults(screen);
  SetValue(screen->play_value, false);
}

void VersusOnNotification(VersusScreen* screen, uint32_t id, uint32_t parameter) {
  if (!IsRunning(screen) || screen->CurrentChild()) return;
  const auto notification = static_cast<Notification>(id);
  if ((notification == Notification::kInputDevices && !PadsAnswer(screen)) ||
      (notification == Notification::kSystemUi && parameter))
    screen->Pause();
}

void VersusOnSignInChanged(VersusScreen* screen) {
  for (const PlayBoard* const board : screen->boards) {
    Be<uint64_t> id;
    if (!board || (console::QueryUserXuid(board->user, &id) == console::kSuccess && id)) continue;
    ShowScreenByName(kStartScreen);
    return OpenNotice(kSignedOutScreen);
  }
}

void VersusOnCommand(VersusScreen* screen, const char* command) {
  if (console::CompareNoCase(command, kQuitCommand) == 0) QuitToMainMenu(screen);
}

void VersusOnKey(VersusScreen*, uint32_t key, uint32_t flags) {
  if (flags & kRepeated) return;
  switch (key) {
    case 'L':
      return ShowScreenByName(kTestScreen);
    case 'R':
      ReloadGameConfigIfChanged();
      return DebugKeyHandler(key, flags);
    case 'W':
      return ToggleWireframe(kWireframe);
    default:
      return DebugKeyHandler(key, flags);
  }
}

GUEST_FUNCTION(0x821042A8, VersusSetSceneShown);
GUEST_ALIAS(0x82104BF0, VersusActivate, VersusOnEnter);
GUEST_ALIAS(0x82104CD0, VersusDeactivate, VersusOnLeave);
GUEST_FUNCTION(0x82104098, VersusPause);
GUEST_ALIAS(0x82101DC0, VersusPauseClocks, VersusOnCovered);
GUEST_ALIAS(0x82104198, VersusResume, VersusOnUncovered);
GUEST_ALIAS(0x821044B0, VersusFadeStep, VersusTransitionOut);
GUEST_FUNCTION(0x82101DF0, VersusOnNotification);
GUEST_ALIAS(0x82103638, VersusCheckPlayersSignedIn, VersusOnSignInChanged);
GUEST_FUNCTION(0x821027E8, VersusOnCommand);
GUEST_ALIAS(0x82103E10, VersusKeyDown, VersusOnKey);

}  // namespace tavrin
