#pragma once

#include "game/render/font.h"

namespace tavrin {

// The font of a name, or the one that the settings have in its place for the player's language.
RefPtr<Font> LoadFontForLanguage(const char* name, bool load_now);
// The same, loaded in the background.
RefPtr<Font> GetFontForLanguage(const char* name);

// Loads those that the settings list, at the start.
void PreloadFonts();

}  // namespace tavrin
