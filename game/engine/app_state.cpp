#include "game/engine/app_state.h"

#include "console/time.h"
#include "game/core/title.h"
#include "game/engine/frame_worker.h"

namespace tavrin {
namespace {

constexpr title::Global<Atomic<bool>> kRunning{0x826A0354}, kMainActive{0x826A0355};
constexpr title::Global<AppStateRecord> kAppState{0x826F3838};
constexpr uint32_t kWatcherProcessor = 2, kWatcherPause = 5;

void ExitWatcherThread(void*) {
  while (*kMainActive) console::SleepMilliseconds(kWatcherPause);
  kAppState->exit_ready = true;
}

}  // namespace

AppStateRecord& AppState() { return *kAppState; }

void ResetAppState() {
  AppStateRecord& state = *kAppState;
  state.relaunch = false;
  state.exit_ready = false;
  state.active_player_changed = false;
  state.listener = 0u;
  state.game_screen = nullptr;
  state.tuning_cycle = 0u;
  *kRunning = true;
  *kMainActive = true;
}

void RequestQuit() { *kRunning = false; }
void RequestQuitAndLaunch() {
  *kRunning = false;
  kAppState->relaunch = true;
}
bool IsRunning() { return *kRunning; }

void SetActiveGameScreen(ScreenBase* screen) { kAppState->game_screen = screen; }
ScreenBase* GetActiveGameScreen() { return kAppState->game_screen; }

void StartExitWatcher() {
  // Without a thread nobody would answer.
  if (!StartThread(Fn<ExitWatcherThread>, nullptr, kWatcherProcessor, nullptr))
    kAppState->exit_ready = true;
}

void MarkMainEnded() {
  *kMainActive = false;
  while (!kAppState->exit_ready) console::SleepMilliseconds(kWatcherPause);
}

GUEST_FUNCTION(0x8210EEB0, ExitWatcherThread);
GUEST_ALIAS(0x8210EF08, SetAppStateWord, SetActiveGameScreen);
GUEST_ALIAS(0x8210EF18, GetAppStateWord, GetActiveGameScreen);
GUEST_FUNCTION(0x8210F0A8, RequestQuit);
GUEST_FUNCTION(0x8210F0B8, RequestQuitAndLaunch);

}  // namespace tavrin
