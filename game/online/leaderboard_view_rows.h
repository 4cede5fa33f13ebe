#pragma once

#include "game/online/leaderboard_view.h"

namespace tavrin {

struct LeaderboardRow;

// Creates what the view shows, and brings it up to date.
void LeaderboardViewBuildDisplay(LeaderboardView* view);
void LeaderboardViewRefreshDisplay(LeaderboardView* view);

// The row with this rank, valid while the view's lock is held. Null if it hasn't been read or
// nobody has the rank.
const LeaderboardRow* GetShownRow(const LeaderboardView* view, int32_t rank);

}  // namespace tavrin
