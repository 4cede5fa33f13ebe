#pragma once

namespace tavrin {

// Loads the texts of the player's language, unless they are loaded already, and shows them. For
// files that depend on the language, see game/data/string_table.h.
void LoadLocalizedResources();

}  // namespace tavrin
