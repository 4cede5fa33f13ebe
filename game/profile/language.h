#pragma once

namespace tavrin {

// Loads the texts of the player's language, unless they are loaded already.
void LoadLocalizedResources();

}  // namespace tavrin
