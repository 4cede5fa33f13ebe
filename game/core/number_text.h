#pragma once

#include "game/core/characters.h"

namespace tavrin {

// Writes a number with the separators between groups of three digits that the player's language
// uses. Needs room for 15 characters.
void FormatNumberForRegion(int32_t number, char* text);
void FormatNumberForRegionW(int32_t number, WideUnit* text);

// The decimal number at the start of a text, after white space; 0 when there is none. An exponent
// isn't part of it.
double ReadNumberToken(const char* text);

}  // namespace tavrin
