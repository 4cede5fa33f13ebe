#pragma once

#include "game/online/stats_reader.h"

namespace tavrin {

struct GameRecordBrowserScreen;

// The best players can let others have the recordings of their games. A column of the leaderboard
// tells how large each is.
inline constexpr uint16_t kRecordingColumn = 0xFFFA;
inline constexpr uint32_t kRecordingsBoard = 6;

// In the leaderboard's units; 0 for none.
uint32_t GetRecordingSize(const LeaderboardRow* row);

// Starts to load the recording of the chosen player. That needs the service, so whoever isn't
// signed in there is asked to first, also without anybody to choose.
void GameRecordBrowserStartDownload(GameRecordBrowserScreen* screen);

}  // namespace tavrin
