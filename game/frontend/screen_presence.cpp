#include "console/dialogs.h"
#include "console/user.h"
#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/frontend/screen_steps.h"

// What others can see of the player, and whether there is one.
namespace tavrin {
namespace {

constexpr uint32_t kPresenceContext = 0x8001, kNotPlaying = 8;
constexpr uint32_t kProcessor = 2, kPanes = 4;

// The user and the value lie in the halves of the parameter, which points at nothing.
void SetPresenceThreadMain(void* parameter) {
  const uint32_t word = guest::ToGuest(parameter);
  console::SetUserContextValue(word >> 16, kPresenceContext, word & 0xFFFF);
}

void SetPresenceValue(ScreenBase* screen, uint32_t value) { screen->presence_value = value; }

}  // namespace

bool RequireSignedInUser() {
  console::SignInInfo info;
  if (GetActiveUserXuid() &&
      console::GetUserSignInInfo(GetActiveUserIndex(), &info) == console::Status::kSuccess &&
      !(info.flags & console::SignInInfo::kGuest))
    return true;
  console::ShowSignInDialog(kPanes, console::kLocalSignIn);
  return false;
}

void UpdateScreenPresence(ScreenBase* screen) {
  const ScreenBase* const source = screen->parent ? screen->parent.get() : screen;
  for (uint32_t user = 0; user < kUserCount; ++user) {
    if (console::CheckUser(user) != console::Status::kSuccess) continue;
    const uint32_t value = TakesPad(screen, user) ? source->presence_value & 0xFFFF : kNotPlaying;
    StartThread(Fn<SetPresenceThreadMain>, guest::ToHost(user << 16 | value), kProcessor, nullptr);
  }
}

GUEST_FUNCTION(0x8219E2D8, RequireSignedInUser);
GUEST_FUNCTION(0x8219E450, UpdateScreenPresence);
GUEST_FUNCTION(0x8219E418, SetPresenceThreadMain);
GUEST_ALIAS(0x8219E520, ScreenSetWordAt4848, SetPresenceValue);

}  // namespace tavrin
