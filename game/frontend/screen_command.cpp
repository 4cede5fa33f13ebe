#include "game/frontend/screen_command.h"

#include <cstring>

#include "console/dialogs.h"
#include "console/user.h"
#include "game/core/characters.h"
#include "game/core/title.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/frontend/screen_manager.h"
#include "game/profile/save_data.h"

namespace tavrin {
namespace {

constexpr title::Text kScreenFolder{0x820205C0}, kScreenExtension{0x820205B4};
constexpr title::Text kRetrySaving{0x820205A0}, kSkipSaving{0x8202058C}, kNothing{0x82020580};
constexpr title::Text kAchievements{0x82020570}, kMarketplace{0x82020554};
constexpr title::Text kRefreshRanks{0x82020540}, kRefreshPlayers{0x82020528};
constexpr title::Text kShowGamerCard{0x82020518}, kRelaunch{0x82020508};
constexpr uint32_t kPanes = 4;

constinit PublisherCommandHandler* publisher = nullptr;

void TellPublisher(PublisherCommand command) {
  if (publisher) publisher(command);
}

// Otherwise the system asks the player to sign in.
bool IsOnline(uint32_t user) {
  if (console::GetUserSignInState(user) == console::SignInState::kOnline) return true;
  console::ShowSignInDialog(kPanes, console::kOnlineSignIn);
  return false;
}

void ShowAchievements(uint32_t user) {
  if (console::GetUserSignInState(user) == console::SignInState::kSignedOut)
    return console::ShowSignInDialog(kPanes, console::kLocalSignIn);
  console::SignInInfo info;
  if (!GetActiveUserXuid() ||
      console::GetUserSignInInfo(GetActiveUserIndex(), &info) != console::Status::kSuccess ||
      info.flags & console::SignInInfo::kGuest)
    return;
  console::ShowAchievementsDialog(user);
}

// Closes the question that lies on top of the shown screen.
void CloseQuestion() {
  if (const RefPtr<ScreenBase> shown = GetShownScreen()) shown->PopChild();
}

}  // namespace

void SetPublisherCommandHandler(PublisherCommandHandler* handler) { publisher = handler; }

void RunScreenCommand(uint32_t pad, const char* name, uint32_t parameter) {
  if (!name) return;
  if (StrStrNoCase(name, kScreenFolder) || StrStrNoCase(name, kScreenExtension))
    return ShowScreenByName(name, parameter);
  const auto is = [&](const char* command) { return !std::strcmp(name, command); };
  if (is(kRetrySaving)) {
    RequestSaveRetry();
    CloseQuestion();
  } else if (is(kSkipSaving)) {
    CancelSaveRetry();
    CloseQuestion();
  } else if (is(kNothing)) {
  } else if (is(kAchievements)) {
    ShowAchievements(pad);
  } else if (is(kMarketplace)) {
    if (IsOnline(pad)) console::ShowMarketplaceDialog(pad);
  } else if (is(kRefreshRanks)) {
    if (IsOnline(pad)) TellPublisher(PublisherCommand::kRefreshRanks);
  } else if (is(kRefreshPlayers)) {
    if (IsOnline(pad)) TellPublisher(PublisherCommand::kRefreshPlayers);
  } else if (is(kShowGamerCard)) {
    TellPublisher(PublisherCommand::kShowGamerCard);
  } else if (is(kRelaunch)) {
    RequestQuitAndLaunch();
  } else if (*name) {
    guest::LogError("there is no command %s", name);
  }
}

GUEST_FUNCTION(0x821A16E8, RunScreenCommand);

}  // namespace tavrin
