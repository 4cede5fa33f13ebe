#pragma once

#include "game/render/font.h"

namespace tavrin {

// The font of that name, or the one that the settings name for the player's language in its place.
RefPtr<Font> LoadFontForLanguage(const char* name, bool load_now);
// The same, loaded in the background.
RefPtr<Font> GetFontForLanguage(const char* name);

// Loads those that the settings list, at the start.
void PreloadFonts();

}  // namespace tavrin
