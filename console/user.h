#pragma once

#include "console/error.h"
#include "console/property.h"

namespace kiv::net {
class SigningKey;
}

namespace console {

// The console has places for four users. The first holds the local player, who is always signed in.
// Guests who play along may take the others; they have a name, but no profile. Requests for a place
// that is empty fail. Nothing is written on failure.
inline constexpr uint32_t kUserCount = 4;

enum class SignInState : uint32_t { kSignedOut, kLocal, kOnline };
SignInState GetUserSignInState(uint32_t user);
// kSuccess for a user who has a profile.
Status CheckUser(uint32_t user);

// Signs in all users with a controller but the first, who isn't a guest, and notifies the game.
void SignInGuests();
void SignOutGuest(uint32_t user);

struct SignInInfo {
  static constexpr uint32_t kMayGoOnline = 1, kGuest = 2;

  guest::Be<uint64_t> id;
  guest::Be<uint32_t> flags;
  guest::Be<SignInState> state;
  guest::Be<uint32_t> reserved[6];
};
GUEST_SIZE(SignInInfo, 40);
Status GetUserSignInInfo(uint32_t user, SignInInfo* info);

// The local player's id. Each folder of player's data has its own. Guests have the next ones.
uint64_t GetLocalPlayerId();
// Shows others that they meet the same player again. It is kept beside the id.
const kiv::net::SigningKey& GetLocalPlayerKey();
Status QueryUserXuid(uint32_t user, guest::Be<uint64_t>* id);

inline constexpr uint32_t kGamerNameSize = 16;  // with the zero at the end
Status GetUserGamerName(uint32_t user, char* name, uint32_t size);

// Whether matches with players in the local network are switched on.
bool MayPlayOnline();
// The console's number for this privilege. The others have no meaning here.
inline constexpr uint32_t kPlayWithOthers = 254;
Status XamUserCheckPrivilege(uint32_t user, uint32_t privilege, guest::Be<uint32_t>* granted);

// What others may see of a user. There are no others, so contexts aren't kept, and properties only
// until the program ends.
Status SetUserContextValue(uint32_t user, uint32_t context, uint32_t value);
Status SetUserPropertyValue(uint32_t user, const PropertyRecord& property);
// Fills in the value of the property that the record names.
Status UserPropertyQuery(uint32_t user, PropertyRecord* property);

}  // namespace console
