#pragma once

#include "game/data/theme_record.h"

// What there is to play and to buy: themes (list A) and puzzles (list B) of the game and of its
// packages, in the order of their numbers. Main thread.
namespace tavrin {

// Opens the packages that the signed-in players have got since the last call, and closes those that
// are gone. Both lists must be made anew afterwards.
void RefreshContentPacks();

// Makes both lists anew, or one of them.
void RebuildContentLists();
void RebuildItemListA();
void RebuildItemListB();

uint32_t GetListSizeA();
ThemeRecord* GetListItemA(uint32_t index);
uint32_t GetListSizeB();
PathPairEntry* GetListItemB(uint32_t index);

// The theme with this number, or the first one; null when there is none at all.
ThemeRecord* GetItemA(uint32_t id);
// The numbers of the owned themes around one, in a circle; the same number when there is no other.
uint32_t NextUnlockedItemA(uint32_t id);
uint32_t PrevUnlockedItemA(uint32_t id);

// The puzzle with this number, or null.
PathPairEntry* GetItemB(uint32_t id);
uint32_t NextItemBId(uint32_t id);
uint32_t PrevItemBId(uint32_t id);

// Puzzles come in groups of five. One is open when four of the group before it are solved.
inline constexpr uint32_t kStagesInGroup = 5;
uint32_t GetItemGroup(uint32_t id);
bool IsItemGroupOpen(uint32_t group);

}  // namespace tavrin
