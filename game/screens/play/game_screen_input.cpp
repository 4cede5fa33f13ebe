#include "console/dialogs.h"
#include "console/format.h"
#include "console/text.h"
#include "console/user.h"
#include "game/board/play_board.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/input/motors.h"
#include "game/input/pad_state.h"
#include "game/profile/achievements.h"
#include "game/profile/catalogue.h"
#include "game/screens/play/game_screen_parts.h"

// What the player does on the play screen besides playing.
namespace tavrin {
namespace {

constexpr title::Text kBackScreen{0x820130E4}, kSkipScreen{0x820130C0}, kPuzzlesScreen{0x82013108};
constexpr title::Text kRecordingFile{0x820135AC};

void HandleResults(GameScreen* screen, const PadState* pad) {
  if (screen->IsMatch()) {
    if (pad->Pressed(kPadStart)) screen->Pause();
    return;
  }
  if (pad->Accepts()) return screen->Restart();
  if (!pad->Refuses()) return;
  HideResults(screen);
  screen->Quit();
}

void HandleGame(GameScreen* screen, const PadState* pad) {
  if (screen->mode == PlayMode::kPuzzles) {
    if (pad->Pressed(kPadLeftShoulder)) screen->OpenChild(kBackScreen);
    if (pad->Pressed(kPadRightShoulder)) screen->OpenChild(kSkipScreen);
  }
  if (pad->Pressed(kPadStart)) screen->Pause();
  if (screen->board->mode != BoardMode::kPuzzle) return;
  if (pad->Pressed(kPadY)) screen->board->StepToStart();
  if (pad->Pressed(kPadB)) screen->board->StepBack();
  if (pad->Pressed(kPadX)) screen->board->StepForward();
}

void HandleReady(GameScreen* screen, const PadState* pad) {
  if (pad->Pressed(kPadA) || pad->Pressed(kPadStart)) {
    SetValue(screen->ready_value, false);
    if (!screen->IsMatch()) return screen->Restart();
  }
  // In a match, the player is asked first.
  if (pad->Refuses() && !screen->IsMatch()) screen->Quit();
}

void StartPuzzle(GameScreen* screen, uint32_t puzzle) {
  if (!IsPuzzleGroupOpen(GetPuzzleGroup(puzzle))) {
    screen->return_target = false;
    return ShowScreen(CreateScreenByName(kPuzzlesScreen));
  }
  screen->parameter = puzzle;
  screen->Restart();
}

void GameScreenPreviousPuzzle(GameScreen* screen) {
  StartPuzzle(screen, PreviousPuzzle(screen->board->puzzle));
}

// Commands of the screens that open on top of the game.
void GoOnline(GameScreen* screen) {
  constexpr uint32_t kPanes = 4;
  if (console::GetUserSignInState(GetActiveUserIndex()) != console::SignInState::kOnline)
    return console::ShowSignInDialog(kPanes, console::kOnlineSignIn);
  screen->PopChild();
  screen->OfferResults();
}
void SaveProgress(GameScreen* screen) {
  if (SendWaitingAwards()) screen->PopChild();
}
void LeaveGame(GameScreen* screen) { screen->Quit(); }
void SaveRecording(GameScreen* screen) {
  Text<260> path;
  console::Format(path, kRecordingFile, screen->board->puzzle + 1u);
  screen->board->SaveRecordingFile(path.c_str());
  screen->PopChild();
}
void CloseShown(GameScreen*) {
  if (const RefPtr<ScreenBase> shown = GetShownScreen()) shown->PopChild();
}
void ToNextPuzzle(GameScreen* screen) {
  GameScreenNextPuzzle(screen);
  PadStopAllVibration();
  screen->PopChild();
}
void ToPreviousPuzzle(GameScreen* screen) {
  GameScreenPreviousPuzzle(screen);
  PadStopAllVibration();
  screen->PopChild();
}

struct Command {
  title::Text name;
  void (*run)(GameScreen* screen);
};
constexpr Command kCommands[] = {
    {{0x820135F0}, GoOnline},      {{0x820135DC}, SaveProgress},     {{0x820057C8}, LeaveGame},
    {{0x820135D0}, SaveRecording}, {{0x8201359C}, CloseShown},       {{0x82013590}, CloseShown},
    {{0x82013584}, ToNextPuzzle},  {{0x82013578}, ToPreviousPuzzle},
};

}  // namespace

void GameScreenHandlePad(GameScreen* screen) {
  const PadState* const pad = GetActivePadState();
  if (screen->state == PlayState::kResults)
    HandleResults(screen, pad);
  else if (screen->state == PlayState::kPlaying)
    HandleGame(screen, pad);
  else if (screen->state == PlayState::kReady)
    HandleReady(screen, pad);
}

void GameScreenOnCommand(GameScreen* screen, const char* command) {
  for (const Command& each : kCommands)
    if (console::CompareNoCase(each.name, command) == 0) return each.run(screen);
}

void GameScreenNextPuzzle(GameScreen* screen) {
  StartPuzzle(screen, NextPuzzle(screen->board->puzzle));
}

GUEST_FUNCTION(0x82156E70, GameScreenHandlePad);
GUEST_ALIAS(0x82158D38, GameScreenCommand, GameScreenOnCommand);
GUEST_ALIAS(0x82157560, GameScreenNextStage, GameScreenNextPuzzle);
GUEST_ALIAS(0x821576A0, GameScreenPreviousStage, GameScreenPreviousPuzzle);

}  // namespace tavrin
