#include "console/user.h"

#include <fmt/format.h>
#include <zlib.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <random>
#include <sstream>
#include <string>

#include "console/gamepad.h"
#include "console/lan_message.h"
#include "console/notify.h"
#include "guest/function.h"
#include "runtime/flags.h"
#include "runtime/folders.h"
#include "runtime/host/user.h"
#include "runtime/network/signature.h"
#include "runtime/saved_files.h"

namespace console {
namespace {

constexpr uint32_t kLocalUserBit = 1;

constinit std::atomic<uint32_t> guests{0};  // a bit for each
bool IsGuest(uint32_t user) { return user < kUserCount && guests >> user & 1; }
void TellOfUsers() { PostNotification(Notification::kSignIn, guests | kLocalUserBit); }

// The game's fonts have plain letters only.
std::string ToGamerName(std::string name) {
  constexpr std::pair<std::string_view, std::string_view> kPlain[] = {
      {"ä", "ae"}, {"ö", "oe"}, {"ü", "ue"}, {"ß", "ss"}, {"Ä", "Ae"}, {"Ö", "Oe"}, {"Ü", "Ue"}};
  for (const auto& [letter, plain] : kPlain)
    for (size_t at; (at = name.find(letter)) != name.npos;) name.replace(at, letter.size(), plain);
  std::erase_if(name, [](char c) { return c < ' ' || c > '~'; });
  return name.empty() ? "Player" : name;
}

kiv::cvar::Flag<std::string> user_name{
    "user_name",
    "Player",
    "Your name in the game",
    ToGamerName(kiv::host::GetLoginName()),
    {.changed = [] { PostNotification(Notification::kProfileSettings, kLocalUserBit); }}};
kiv::cvar::Flag<bool> network_play{
    "network_play",
    "Network",
    "Play with others in your network; the game then takes you as signed in online",
    true,
    {.changed = TellOfUsers}};
kiv::cvar::Flag<bool> local_leaderboards{
    "local_leaderboards",
    "Player",
    "Keep leaderboards also while network_play is off; the game then takes you as signed in online",
    false,
    {.changed = TellOfUsers}};

std::filesystem::path GetFile(const char* name) {
  return kiv::GetPaths().user_data_root / "profile" / name;
}

// It is made once and kept, so that others recognise the player. A folder that was copied to
// another machine gets an id of its own there: two players with the same one could never meet. So
// does a player whose key is lost: others only take results with the one that they know.
uint64_t ReadPlayerId() {
  constexpr uint64_t kNoService = 0xE000'0000'0000'0000, kGuests = 3;  // ids of a service are lower
  const std::filesystem::path file = GetFile("player");
  const std::string machine = kiv::host::GetMachineId();
  const uint64_t here =  // 0 where machines have no name
      crc32(0, reinterpret_cast<const Bytef*>(machine.data()), static_cast<uInt>(machine.size()));
  std::error_code error;
  const std::string text = kiv::ReadSavedFile(file, error);
  std::istringstream words(text);
  uint64_t id = 0, home = 0, key = 0;  // earlier versions only wrote the id
  words >> std::hex >> id >> home >> key;
  const auto own_key = MessageReader(GetLocalPlayerKey().public_half()).Get<uint64_t>();
  if (id <= kNoService && !text.empty())
    kiv::SetAside(file, "Your player id is damaged, so others will see you as somebody new");
  if (id <= kNoService || (home && here && home != here) || (key && key != own_key)) {
    std::random_device random;
    id = kNoService | uint64_t{random()} << 24 | (random() & ~kGuests & 0xFF'FFFF);
  }
  const std::string kept = fmt::format("{:016X} {:08X} {:X}\n", id, here ? here : home, own_key);
  // Without its key, which may be unreadable only today, a new id isn't worth keeping.
  const bool has_key = kiv::ReadSavedFile(GetFile("key"), error) == GetLocalPlayerKey().secret();
  if (kept != text && has_key) kiv::WriteSavedFile(file, kept);
  return id;
}

kiv::net::SigningKey ReadPlayerKey() {
  const std::filesystem::path file = GetFile("key");
  std::error_code error;
  const std::string kept = kiv::ReadSavedFile(file, error);
  kiv::net::SigningKey key(kept);
  if (key.secret() != kept && !kiv::GetPaths().user_data_root.empty())
    kiv::WriteSavedFile(file, key.secret());
  std::filesystem::permissions(file, std::filesystem::perms{0600}, error);  // for the player alone
  return key;
}

struct Properties {
  std::mutex mutex;
  std::map<uint32_t, Value> values;
};
Properties& GetProperties() {
  static auto* const properties = new Properties;  // outlives every thread
  return *properties;
}

}  // namespace

uint64_t GetLocalPlayerId() {
  static const uint64_t id = ReadPlayerId();
  return id;
}

const kiv::net::SigningKey& GetLocalPlayerKey() {
  static const kiv::net::SigningKey key = ReadPlayerKey();
  return key;
}

bool MayPlayOnline() { return network_play; }

SignInState GetUserSignInState(uint32_t user) {
  if (IsGuest(user)) return SignInState::kLocal;
  if (user != 0) return SignInState::kSignedOut;
  return network_play || local_leaderboards ? SignInState::kOnline : SignInState::kLocal;
}

Status CheckUser(uint32_t user) { return user == 0 ? kSuccess : kNotLoggedOn; }

void SignInGuests() {
  uint32_t present = 0;
  for (uint32_t user = 1; user < kUserCount; ++user) {
    ControllerState state;
    if (GetControllerState(user, &state) == kSuccess) present |= 1u << user;
  }
  if (const uint32_t old = guests.fetch_or(present); present & ~old) TellOfUsers();
}

void SignOutGuest(uint32_t user) {
  const uint32_t bit = 1u << user;
  if (guests.fetch_and(~bit) & bit) TellOfUsers();
}

Status GetUserSignInInfo(uint32_t user, SignInInfo* info) {
  const SignInState state = GetUserSignInState(user);
  if (state == SignInState::kSignedOut) return kNotLoggedOn;
  *info = {};
  info->id = GetLocalPlayerId() + user;
  info->state = state;
  if (state == SignInState::kOnline) info->flags = SignInInfo::kMayGoOnline;
  if (IsGuest(user)) info->flags = SignInInfo::kGuest;
  return kSuccess;
}

// The same with the title's parameters.
static Status GetSignInInfo(uint32_t user, uint32_t /*flags*/, SignInInfo* info) {
  return GetUserSignInInfo(user, info);
}

Status QueryUserXuid(uint32_t user, guest::Be<uint64_t>* id) {
  if (GetUserSignInState(user) == SignInState::kSignedOut) return kNotLoggedOn;
  *id = GetLocalPlayerId() + user;
  return kSuccess;
}

Status GetUserGamerName(uint32_t user, char* name, uint32_t size) {
  if (GetUserSignInState(user) == SignInState::kSignedOut) return kNotLoggedOn;
  if (size == 0) return kInvalidParameter;
  const std::string full =
      IsGuest(user) ? fmt::format("Player {}", user + 1) : ToGamerName(user_name);
  const std::string text = full.substr(0, std::min(size, kGamerNameSize) - 1);
  std::copy_n(text.c_str(), text.size() + 1, name);
  return kSuccess;
}

Status XamUserCheckPrivilege(uint32_t user, uint32_t privilege, guest::Be<uint32_t>* granted) {
  *granted = privilege == kPlayWithOthers && user == 0 && MayPlayOnline();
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
GUEST_ALIAS(0x8216E090, GetUserSignInInfo, GetSignInInfo);
GUEST_FUNCTION(0x8216D990, QueryUserXuid);
GUEST_FUNCTION(0x8216DEA0, UserPropertyQuery);

}  // namespace console
