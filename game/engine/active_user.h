#pragma once

#include "console/user.h"

namespace tavrin {

using console::kUserCount;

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
