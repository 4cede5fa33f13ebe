#pragma once

#include <cstdint>

namespace tavrin {

struct StringTable;

// The game's awards, by the console's numbers.
enum Award : uint32_t {
  kAwardChainOf5 = 3,
  kAwardChainOf7 = 4,
  kAwardFastStart = 5,  // every kind of hand and a chain by level 7, in one game from level 1 on
  kAwardAllThemes = 6,
  kAwardMillionPoints = 8,
  kAwardFirstWin = 13,
  kAwardChainOf3 = 15,
  kAwardChainOf24 = 16,
  kAwardAllPuzzleGroups = 21,
  kAwardGoal = 24,
  kAwardAllHands = 26,  // every kind of hand, also in several games
  kAwardThreeHandsAtOnce = 27,
};

bool IsAchievementRecorded(uint32_t achievement);
// Tells the console the names of the awards, if the game's texts have them.
void NameAchievements(StringTable* texts);

// Gives an award in the background, unless the player has it or it is on its way.
void AwardAchievementAsync(uint32_t achievement);
// Waits for the awards that are on their way.
void FinishAwards();
// Gives the active user a picture, which can then be chosen for the profile.
bool AwardGamerPictureAsync(uint32_t picture);

// Awards that the console has refused wait to be sent again, all at once.
uint32_t CountWaitingAwards();
double GetLastRefusalTime();  // on Clock::kInterface
bool SendWaitingAwards();
// For when another player has come: refused awards belong to the one before.
void ForgetWaitingAwards();

}  // namespace tavrin
