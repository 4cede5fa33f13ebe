#pragma once

#include <cstdint>

namespace tavrin {

// Buy a theme, a player picture or a puzzle's solution, if the credits suffice. An effect tells the
// player how it went. Main thread.
void GrantUnlockA(uint32_t theme);
void GrantUnlockB(uint32_t picture);
void GrantUnlockC(uint32_t stage);

// Finds those effects, once there are definitions.
void BindPurchaseEffects();

// Put the next or previous owned theme in a place of the player's own list.
void SelectNextOwnedItem(int32_t entry);
void SelectPreviousOwnedItem(int32_t entry);

}  // namespace tavrin
