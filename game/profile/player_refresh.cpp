#include "game/profile/player_refresh.h"

#include <mutex>

#include "game/core/globals.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/engine/tuning_value.h"
#include "game/profile/achievements.h"
#include "game/profile/player_record.h"
#include "game/profile/save_data.h"
#include "game/profile/storage.h"
#include "game/render/gpu_surface.h"

namespace tavrin {
namespace {

constexpr title::Text kPlayerName{0x820076D4}, kPlayerPicture{0x820076C0};

}  // namespace

void PublishActivePlayerInfo() {
  const uint32_t user = GetActiveUserIndex();
  if (const auto name = GetOrCreateTuningValue(kPlayerName))
    name->SetText(GetPlayerName(user).c_str());
  if (const auto picture = GetOrCreateTuningValue(kPlayerPicture))
    picture->SetObject(GetPlayerPicture(user).get());
  SetValue(GetOrCreateTuningValue(kPlayerScoreValue), GetPlayerScore(user));
}

void UserRefreshThread(void*) {
  RefreshUserXuids();
  MarkPlayersChanged();
  RefreshPlayerRecords();
  PublishActivePlayerInfo();  // the old picture is gone
}

void PlayerInfoRefreshThread(void*) {
  if (CountWaitingAwards()) SendWaitingAwards();
  MarkPlayersChanged();
  RefreshPlayerRecords();
  PublishActivePlayerInfo();
}

void OnActiveUserChanged() {
  const Text<16> old_name = GetPlayerName(GetActiveUserIndex());
  FinishSaving();  // of the player before
  LoadProfileAtStartup();
  RefreshPlayerRecords();
  ClearSelectedDevice();
  PublishActivePlayerInfo();
  const Text<16> name = GetPlayerName(GetActiveUserIndex());
  if (old_name.empty() || console::CompareNoCase(old_name.c_str(), name.c_str()) == 0) return;
  std::scoped_lock guard(AppState().lock);
  AppState().active_player_changed = true;
}

RELEASE_AT_END(SetActiveUserListener(nullptr));
GUEST_FUNCTION(0x8210F078, UserRefreshThread);
GUEST_FUNCTION(0x8210FD10, PlayerInfoRefreshThread);
GUEST_FUNCTION(0x8210FF00, OnActiveUserChanged);

}  // namespace tavrin
