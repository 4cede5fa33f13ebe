#include "game/app/notifications.h"

#include "console/notify.h"
#include "game/core/title.h"
#include "game/engine/app_state.h"
#include "game/engine/frame_worker.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/profile/catalogue.h"
#include "game/profile/player_refresh.h"
#include "game/profile/storage.h"
#include "game/sound/sound_system.h"

namespace tavrin {
namespace {

using console::Notification;

// When a reaction is due, on the program's clock.
constexpr title::Global<Atomic<double>> kSignInDue{0x826A0360}, kConnectionDue{0x826A0368};
constexpr double kDelay = 1;
constexpr title::Double kNever{0x82007C38};

constexpr uint64_t kAreas = 0x6F;
constexpr uint32_t kRefreshProcessor = 2;
// Codes for a lost connection.
constexpr uint32_t kFirstLost = 0x80151000, kLastLost = 0x80151006;

constexpr title::Text kConnectionLostScreen{0x82007AA8};

void React(const title::Global<Atomic<double>>& due) { *due = TimerNowSeconds() + kDelay; }

// Whether a reaction is due. If so, it won't be again until the next React.
bool IsDue(const title::Global<Atomic<double>>& due) {
  if (!(*due < TimerNowSeconds())) return false;
  *due = kNever;
  return true;
}

// Leaves a screen that needs the online service, and tells the player why.
void LeaveOnlineScreen() {
  const RefPtr<ScreenBase> active = GetActiveScreen();
  if (!active || !active->needs_online) return;
  const char* notice = kOfflineScreen;
  if (ScreenBase* const game = GetActiveGameScreen()) {
    ShowScreen(game);
    notice = kConnectionLostScreen;
  } else {
    ShowScreenByName(kStartScreen);
  }
  OpenNotice(notice);
}

void HandleNotification(Notification id, uint32_t parameter) {
  switch (id) {
    case Notification::kProfileSettings:
    case Notification::kFriendAdded:
    case Notification::kFriendRemoved:
      return React(kProfileDue);
    case Notification::kSignIn:
      return React(kSignInDue);
    case Notification::kStorageDevices:
      ClearSelectedDevice();
      [[fallthrough]];
    case Notification::kContentInstalled:
      RefreshContentPacks();
      return RebuildContentLists();
    case Notification::kConnection:
      if (parameter >= kFirstLost && parameter <= kLastLost) LeaveOnlineScreen();
      if (GetActiveScreen()) React(kConnectionDue);
      return;
    case Notification::kMusic:
      return SoundSetMusicAllowed(parameter != 0);
    default:
      return;
  }
}

}  // namespace

void StartNotifications() { AppState().listener = console::CreateNotificationListener(kAreas); }

void NotificationPump() {
  Be<uint32_t> id, parameter;
  while (console::XNotifyGetNext(AppState().listener, 0, &id, &parameter)) {
    HandleNotification(static_cast<Notification>(+id), parameter);
    NotifyShownScreen(id, parameter);
  }
}

void RunDelayedReactions() {
  if (IsDue(kSignInDue)) {
    StartThread(Fn<UserRefreshThread>, nullptr, kRefreshProcessor, nullptr);
    if (const auto shown = GetShownScreen()) shown->OnSignInChanged();
  }
  if (IsDue(kProfileDue))
    StartThread(Fn<PlayerInfoRefreshThread>, nullptr, kRefreshProcessor, nullptr);
  if (!IsDue(kConnectionDue)) return;
  // The reaction to the sign-in may have changed the screen.
  if (const auto shown = GetShownScreen()) shown->OnConnectionChanged();
}

GUEST_FUNCTION(0x82110FB8, NotificationPump);

}  // namespace tavrin
