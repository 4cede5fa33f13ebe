#include "console/user.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <mutex>
#include <string>

#include "console/notify.h"
#include "guest/function.h"
#include "runtime/flags.h"

namespace console {
namespace {

constexpr uint32_t kLocalUserBit = 1;

// The game's fonts have plain letters only.
std::string ToGamerName(std::string name) {
  std::erase_if(name, [](char c) { return c < ' ' || c > '~'; });
  return name.empty() ? "Player" : name;
}

std::string GetSystemUserName() {
  const char* const name = std::getenv("USER");
  return ToGamerName(name ? name : "");
}

kiv::cvar::Flag<std::string> user_name{
    "user_name", "Player", "Your name in the game", GetSystemUserName(),
    [] { PostNotification(Notification::kProfileSettings, kLocalUserBit); }};
kiv::cvar::Flag<bool> local_leaderboards{
    "local_leaderboards", "Player",
    "Keep leaderboards of your own results; the game then takes you as signed in online", false,
    [] { PostNotification(Notification::kSignIn, kLocalUserBit); }};

struct Properties {
  std::mutex mutex;
  std::map<uint32_t, Value> values;
};
Properties& GetProperties() {
  static auto* const properties = new Properties;  // outlives every thread
  return *properties;
}

}  // namespace

SignInState GetUserSignInState(uint32_t user) {
  if (user != 0) return SignInState::kSignedOut;
  return local_leaderboards ? SignInState::kOnline : SignInState::kLocal;
}

Status CheckUser(uint32_t user) {
  return GetUserSignInState(user) == SignInState::kSignedOut ? kNotLoggedOn : kSuccess;
}

Status GetUserSignInInfo(uint32_t user, SignInInfo* info) {
  if (const Status status = CheckUser(user)) return status;
  *info = {};
  info->id = kLocalPlayerId;
  info->state = GetUserSignInState(user);
  if (info->state == SignInState::kOnline) info->flags = SignInInfo::kMayGoOnline;
  return kSuccess;
}

Status QueryUserXuid(uint32_t user, guest::Be<uint64_t>* id) {
  if (const Status status = CheckUser(user)) return status;
  *id = kLocalPlayerId;
  return kSuccess;
}

Status GetUserGamerName(uint32_t user, char* name, uint32_t size) {
  if (const Status status = CheckUser(user)) return status;
  if (size == 0) return kInvalidParameter;
  const std::string text = ToGamerName(user_name).substr(0, std::min(size, kGamerNameSize) - 1);
  std::copy_n(text.c_str(), text.size() + 1, name);
  return kSuccess;
}

Status XamUserCheckPrivilege(uint32_t user, uint32_t, guest::Be<uint32_t>* granted) {
  *granted = 0u;  // all of them are for the online service
  return GetUserSignInState(user) == SignInState::kOnline ? kSuccess : kNotLoggedOn;
}

Status SetUserContextValue(uint32_t user, uint32_t, uint32_t) { return CheckUser(user); }

Status SetUserPropertyValue(uint32_t user, const PropertyRecord& property) {
  if (const Status status = CheckUser(user)) return status;
  Properties& properties = GetProperties();
  std::scoped_lock lock(properties.mutex);
  properties.values[property.id] = property.value;
  return kSuccess;
}

Status UserPropertyQuery(uint32_t user, PropertyRecord* property) {
  if (const Status status = CheckUser(user)) return status;
  Properties& properties = GetProperties();
  std::scoped_lock lock(properties.mutex);
  const auto found = properties.values.find(property->id);
  if (found == properties.values.end()) return kRequestFailed;
  property->value = found->second;
  return kSuccess;
}

GUEST_FUNCTION(0x8216D688, GetUserSignInState);
GUEST_FUNCTION(0x8216E090, GetUserSignInInfo);
GUEST_FUNCTION(0x8216D990, QueryUserXuid);
GUEST_FUNCTION(0x8216DEA0, UserPropertyQuery);

}  // namespace console
