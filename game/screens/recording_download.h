#pragma once

#include "game/online/stats_reader.h"

namespace tavrin {

struct GameRecordBrowserScreen;

// The best players' games can be downloaded as recordings. A column of the leaderboard has the size
// of each.
inline constexpr uint16_t kRecordingColumn = 0xFFFA;
inline constexpr uint32_t kRecordingsBoard = 6;

// In the leaderboard's units; 0 for none.
uint32_t GetRecordingSize(const LeaderboardRow* row);

// Starts the download of the chosen player's recording. A player who isn't signed in to the service
// is asked to do so first, even if the list is empty.
void GameRecordBrowserStartDownload(GameRecordBrowserScreen* screen);

}  // namespace tavrin
