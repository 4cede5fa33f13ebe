#pragma once

#include <map>
#include <string>
#include <vector>

#include "console/async_block.h"
#include "console/error.h"

namespace console {

// Awards for the local player. They are kept beside the player's progress.

struct AchievementRecord {
  guest::Be<uint32_t> user;
  guest::Be<uint32_t> achievement;
};
GUEST_SIZE(AchievementRecord, 8);

// The block's result is 0 when all of them are kept, and an error code otherwise.
Status WriteAchievements(uint32_t count, const AchievementRecord* records, AsyncBlock* block);
std::vector<uint32_t> GetAchievements();
// The names are the title's, in the player's language. One without a name is called by its number.
void SetAchievementNames(std::map<uint32_t, std::string> names);
std::string GetAchievementName(uint32_t achievement);

// Awards a picture, which is the player's from now on. The game is told of it.
Status WriteGamerTile(uint32_t user, uint32_t picture);
// The number of the latest one, or 0.
uint32_t GetEarnedPicture();

}  // namespace console
