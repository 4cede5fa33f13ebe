#include "game/engine/active_user.h"

#include <atomic>

namespace tavrin {
namespace {

constexpr title::Global<Atomic<uint64_t>> kIds{0x8270A708};

constinit std::atomic<ActiveUserListener*> active_user_listener{nullptr};

void TellOfChange() {
  if (ActiveUserListener* listener = active_user_listener) listener();
}

}  // namespace

void SetActiveUserListener(ActiveUserListener* listener) { active_user_listener = listener; }

uint32_t GetActiveUserIndex() {
  const uint32_t user = *kActiveUser;
  if (user < kUserCount) return user;
  *kActiveUser = 0;
  return 0;
}

void SetActiveUserIndex(uint32_t user) {
  if (kActiveUser->Exchange(user) != user) TellOfChange();
}

uint64_t GetActiveUserXuid() {
  const uint32_t user = *kActiveUser;
  return user < kUserCount ? GetUserXuidByIndex(user) : 0;
}
uint64_t GetUserXuidByIndex(uint32_t user) { return kIds[user]; }

void RefreshUserXuids() {
  bool changed = false;
  for (uint32_t user = 0; user < kUserCount; ++user) {
    Be<uint64_t> id;
    console::QueryUserXuid(user, &id);
    if (kIds[user].Exchange(id) != id && user == *kActiveUser) changed = true;
  }
  if (changed) TellOfChange();
}

GUEST_FUNCTION(0x82216AC0, GetActiveUserIndex);
GUEST_FUNCTION(0x82216B28, SetActiveUserIndex);
GUEST_FUNCTION(0x82216AE0, GetActiveUserXuid);
GUEST_FUNCTION(0x82216B10, GetUserXuidByIndex);
GUEST_FUNCTION(0x82216CA0, RefreshUserXuids);

}  // namespace tavrin
