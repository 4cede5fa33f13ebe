#include "game/profile/player_record.h"

#include <mutex>

#include "console/session.h"
#include "console/user.h"
#include "game/core/globals.h"
#include "game/engine/active_user.h"
#include "game/profile/console_list.h"
#include "game/profile/language.h"
#include "game/profile/picture_cache.h"
#include "game/profile/profile_setting.h"
#include "game/render/device.h"

namespace tavrin {
namespace {

constexpr title::Global<PlayerRecord> kPlayers{0x82702E80};
constexpr title::Global<Atomic<bool>> kRefreshAll{0x82702E54};
constexpr uint32_t kScoreSetting = 0x10040006;
constexpr uint32_t kContactsAtOnce = 50;

PlayerRecord& Player(uint32_t user) { return kPlayers[user < kUserCount ? user : 0]; }

int32_t ReadPlayerProfileValue(uint64_t player) {
  const ProfileSettingReader setting(player, kScoreSetting);
  return setting ? +setting->int32 : 0;
}

PlayerRecord ReadPlayer(uint32_t user, uint64_t id) {
  PlayerRecord player;
  player.present = true;
  player.user_id = id;
  console::GetUserGamerName(user, player.name.data(), player.name.capacity());
  ForgetCachedPicture(id);
  player.picture = LoadGamerPicture(id);
  player.score = ReadPlayerProfileValue(id);
  player.contacts = ReadPlayerContactList(user);
  return player;
}

uint64_t GetPlayerXuid(uint32_t user) { return GetPlayerRecord(user).user_id; }
// The title's results lie in the record itself.
Text<16>* PlayerNameAt(uint32_t user) { return &Player(user).name; }
Vector<ContactRecord>* GetPlayerContactList(uint32_t user) { return &Player(user).contacts; }

}  // namespace

Vector<ContactRecord> ReadPlayerContactList(uint32_t user) {
  return ReadConsoleList<ContactRecord>(kContactsAtOnce, [=](uint32_t first) {
    Be<uint32_t> size;
    Be<console::Handle> list;
    console::CreateContactEnumerator(user, first, kContactsAtOnce, &size, &list);
    return +list;
  });
}

PlayerRecord GetPlayerRecord(uint32_t user) {
  std::scoped_lock guard(PlayerLock());
  return Player(user);
}

Text<16> GetPlayerName(uint32_t user) {
  std::scoped_lock guard(PlayerLock());
  return Player(user).name;
}

RefPtr<GpuSurface> GetPlayerPicture(uint32_t user) {
  std::scoped_lock guard(PlayerLock());
  return Player(user).picture;
}

int32_t GetPlayerScore(uint32_t user) {
  std::scoped_lock guard(PlayerLock());
  return Player(user).score;
}

void MarkPlayersChanged() { *kRefreshAll = true; }

void RefreshPlayerRecords() {
  // Pictures are textures: they wait for the graphics device.
  if (GetWrapperDevice()) {
    const bool all = kRefreshAll->Exchange(false);
    for (uint32_t user = 0; user < kUserCount; ++user) {
      const uint64_t id = GetUserXuidByIndex(user);
      if (id && !all && id == GetPlayerRecord(user).user_id) continue;
      PlayerRecord player = id ? ReadPlayer(user, id) : PlayerRecord{};
      std::scoped_lock guard(PlayerLock());
      if (!id) player.contacts = std::move(Player(user).contacts);  // they stay
      Player(user) = std::move(player);
    }
  }
  LoadLocalizedResources();
}

RELEASE_AT_END(ResetGlobal(kPlayers, kUserCount));
GUEST_ALIAS(0x821B6400, GetPlayerName, PlayerNameAt);
GUEST_FUNCTION(0x821B6418, GetPlayerXuid);
GUEST_FUNCTION(0x821B7180, GetPlayerPicture);
GUEST_ALIAS(0x821B63E8, GetPlayerProfileValue, GetPlayerScore);
GUEST_FUNCTION(0x821B6500, GetPlayerContactList);

}  // namespace tavrin
