#include "game/profile/player_record.h"

#include "game/core/globals.h"
#include "game/engine/active_user.h"

namespace tavrin {
namespace {

constexpr title::Global<PlayerRecord> kPlayers{0x82702E80};

}  // namespace

PlayerRecord& GetPlayerRecord(uint32_t user) { return kPlayers[user < kUserCount ? user : 0]; }

RELEASE_AT_END(ResetGlobal(kPlayers, kUserCount));

}  // namespace tavrin
