#pragma once

namespace tavrin {

// Loads the texts of the player's language, unless they are loaded already, and shows them. What
// else depends on the language is in game/data/string_table.h.
void LoadLocalizedResources();

}  // namespace tavrin
