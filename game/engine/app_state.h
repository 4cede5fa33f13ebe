#pragma once

#include "game/core/types.h"
#include "guest/lock.h"

namespace tavrin {

struct ScreenBase;

// What the main function shares with screens and threads. The flags that it starts with lie
// elsewhere, beside the title's other start values.
struct AppStateRecord {
  Atomic<bool> relaunch;               // +0: the title is started again after its end
  Atomic<bool> exit_ready;             // +1: the exit watcher has seen the end of main
  Atomic<bool> active_player_changed;  // +2: under the lock
  Be<uint32_t> listener;               // +4: of system notifications
  Ptr<ScreenBase> game_screen;         // +8: not owned
  guest::CriticalSection lock;         // +12
  Be<uint32_t> tuning_cycle;           // +40: for the developers' keys
};
GUEST_SIZE(AppStateRecord, 44);

AppStateRecord& AppState();

// To be called before each start of the title.
void ResetAppState();

// The frame loop ends after this frame; the second also starts the title again. From any thread.
void RequestQuit();
void RequestQuitAndLaunch();
bool IsRunning();

// The play screen that last started a game, or null.
void SetActiveGameScreen(ScreenBase* screen);
ScreenBase* GetActiveGameScreen();

// Starts the thread that watches for the end of main. MarkMainEnded returns once it has seen it.
void StartExitWatcher();
void MarkMainEnded();

}  // namespace tavrin
