#pragma once

#include "game/data/theme_record.h"

// What there is to play and to buy: themes and puzzles of the game and of its packages, in the
// order of their numbers. Main thread.
namespace tavrin {

// Opens packages that are new since the last call, and closes those that are gone. Call
// RebuildContentLists afterwards.
void RefreshContentPacks();

// Makes both lists again, or one of them.
void RebuildContentLists();
void RebuildThemeList();
void RebuildPuzzleList();

uint32_t GetThemeCount();
ThemeRecord* GetThemeAt(uint32_t index);
uint32_t GetPuzzleCount();
PuzzleRecord* GetPuzzleAt(uint32_t index);

// The theme with this number, or the first one; null when there is none at all.
ThemeRecord* GetTheme(uint32_t id);
// The numbers of the owned themes around one, in a circle; the same number when there is no other.
uint32_t NextOwnedTheme(uint32_t id);
uint32_t PreviousOwnedTheme(uint32_t id);

// The puzzle with this number, or null.
PuzzleRecord* GetPuzzle(uint32_t id);
uint32_t NextPuzzle(uint32_t id);
uint32_t PreviousPuzzle(uint32_t id);

// Its place in the list, or the size of the list.
uint32_t GetPuzzlePlace(uint32_t id);

// Puzzles come in groups of five. One is open when four of the group before it are solved.
inline constexpr uint32_t kPuzzlesInGroup = 5;
uint32_t GetPuzzleGroup(uint32_t id);
bool IsPuzzleGroupOpen(uint32_t group);

}  // namespace tavrin
