#pragma once

#include "game/online/leaderboard_view.h"

namespace tavrin {

struct LeaderboardRow;

// Makes what the view shows, and brings it up to date.
void LeaderboardViewBuildDisplay(LeaderboardView* view);
void LeaderboardViewRefreshDisplay(LeaderboardView* view);

// The row of a rank, as long as the view's lock is held. Null when it isn't there or nobody has the
// rank.
const LeaderboardRow* GetShownRow(const LeaderboardView* view, int32_t rank);

}  // namespace tavrin
