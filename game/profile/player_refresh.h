#pragma once

#include "game/core/types.h"

namespace tavrin {

// Bodies of two short-lived threads. The frame loop starts them some time after the system has
// reported a change of the signed-in users, or of a player's profile.
void UserRefreshThread(void*);
void PlayerInfoRefreshThread(void*);
// When the second is due, in seconds on the clock of the program.
inline constexpr title::Global<Atomic<double>> kProfileDue{0x826A0358};

// A tuning value.
inline constexpr title::Text kPlayerScoreValue{0x820076A8};
// Shows who plays, in menus and layouts.
void PublishActivePlayerInfo();

// Somebody else plays now: reads that player's progress. For SetActiveUserListener.
void OnActiveUserChanged();

}  // namespace tavrin
