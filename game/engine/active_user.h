#pragma once

#include "console/user.h"
#include "game/core/title.h"
#include "game/core/types.h"

namespace tavrin {

using console::kUserCount;

// Who was made the active user last, which may be a number that no user has.
inline constexpr title::Global<Atomic<uint32_t>> kActiveUser{0x8270A700};
// The user who plays: the first, until somebody else takes over.
uint32_t GetActiveUserIndex();
void SetActiveUserIndex(uint32_t user);

// Ids as they were when somebody last asked for them; 0 for a user who isn't signed in.
uint64_t GetActiveUserXuid();
uint64_t GetUserXuidByIndex(uint32_t user);
void RefreshUserXuids();

// Called when the active user or that user's id has changed, on the thread that changed it. The
// application sets it at start.
using ActiveUserListener = void();
void SetActiveUserListener(ActiveUserListener* listener);

}  // namespace tavrin
