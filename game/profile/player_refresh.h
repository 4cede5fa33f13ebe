#pragma once

namespace tavrin {

// Bodies of threads that the frame loop starts some time after the system has told of a change: of
// the signed-in users, and of a player's profile.
void UserRefreshThread(void*);
void PlayerInfoRefreshThread(void*);

}  // namespace tavrin
