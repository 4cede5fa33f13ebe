#pragma once

#include <cstdint>

namespace tavrin {

// Buy a theme, a player picture or a puzzle's solution, if the credits suffice. An effect tells the
// player how it went. Main thread.
void BuyTheme(uint32_t theme);
void BuyPicture(uint32_t picture);
void BuySolution(uint32_t puzzle);

// Finds those effects, once the definitions can be loaded.
void BindPurchaseEffects();

// Replace an entry of the player's own list by the next or previous owned theme.
void ReplaceByNextTheme(int32_t entry);
void ReplaceByPreviousTheme(int32_t entry);

}  // namespace tavrin
