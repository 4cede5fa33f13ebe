#pragma once

#include "game/core/types.h"

namespace tavrin {

// What a player has done, in one game or in all of them.
enum Statistic : uint32_t {
  kStatScore = 0,
  kStatBestScore = 1,
  // Up to "Sums again", the highest value counts.
  kStatPlace = 2,
  kStatResult = 3,  // see GameResult
  kStatLevel = 4,
  kStatBestChain = 5,
  kStatBestSlowedChain = 6,
  kStatJunkSent = 7,
  // Sums again.
  kStatRankedWins = 8,
  kStatRankedLosses = 9,
  kStatWins = 10,
  kStatLosses = 11,
  kStatRoundsWon = 12,
  kStatRoundsLost = 13,
  kStatCards = 14,
  kStatHands = 15,
  kStatFirstHandKind = 16,  // of eleven
  kStatHandsAtOnce = 27,    // for two at once, up to six and more
  kStatGoals = 32,
  kStatGoalsMet = 33,
  kStatCrushes = 34,
  kStatLinkedHands = 35,
  kStatFirstChain = 36,  // for level 2, up to 21 and more
};

enum GameResult : uint32_t {
  kResultOpen,
  kResultOver,  // the stack was too high
  kResultLost,  // to another player
};

struct StatTable {
  static constexpr uint32_t kCount = 56;
  static constexpr uint32_t kMost = 1'000'000'000;

  Be<uint32_t> counters[kCount];

  // A number past the end begins at the first one again.
  Be<uint32_t>& operator[](uint32_t statistic) { return counters[statistic % kCount]; }
  uint32_t operator[](uint32_t statistic) const { return counters[statistic % kCount]; }

  // These never count further than kMost.
  void Add(uint32_t statistic, uint32_t value);
  void RaiseTo(uint32_t statistic, uint32_t value);
  // Adds another table, or takes the higher value where that is what counts.
  void Merge(const StatTable& source);

  // How a statistic is shown: a number, or the key of a text.
  void Format(uint32_t statistic, char* text) const;
};
GUEST_SIZE(StatTable, 224);

// The key of its name.
const char* StatLabelKey(uint32_t statistic);

// The statistics that a page shows, from top to bottom.
struct StatRows {
  const Be<uint32_t>* rows;
  uint32_t count;

  const Be<uint32_t>* begin() const { return rows; }
  const Be<uint32_t>* end() const { return rows + count; }
};
StatRows GetPlayStatRows();
StatRows GetMatchStatRows();
StatRows GetVersusStatRows();

}  // namespace tavrin
