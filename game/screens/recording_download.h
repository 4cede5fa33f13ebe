#pragma once

#include "game/online/stats_reader.h"

namespace tavrin {

struct GameRecordBrowserScreen;

// The best games of kTimedBoard can be downloaded as recordings. They lie in their players' storage
// for leaderboards, named after the player's id. A column of the leaderboard has the size of each.
inline constexpr uint32_t kLeaderboardStorage = 1;
inline constexpr title::WideText kRecordingName{0x8200B168};
inline constexpr uint16_t kRecordingColumn = 0xFFFA;

// In the leaderboard's units; 0 for none.
uint32_t GetRecordingSize(const LeaderboardRow* row);

// Starts the download of the chosen player's recording. A player who isn't signed in to the service
// is asked to do so first, even if the list is empty.
void GameRecordBrowserStartDownload(GameRecordBrowserScreen* screen);

}  // namespace tavrin
