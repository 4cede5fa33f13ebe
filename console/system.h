#pragma once

#include "guest/scalar.h"

namespace console {

// The player's language: from the setting "language", or else from the player's system, or else
// English.
enum class Language : uint32_t {
  kEnglish = 1,
  kJapanese,
  kGerman,
  kFrench,
  kSpanish,
  kItalian,
  kKorean,
  kChinese,
  kPortuguese,
};
Language GetSystemLanguage();

// Where the console was sold. The game tests for 0xFF only, which stands for all regions.
inline uint32_t XGetGameRegion() { return 0x02FE; }  // Europe, Australia

// Whether the player's own music plays. There is none, so this returns an error and leaves the
// state alone: the game's music may play.
inline uint32_t QueryMusicPlayerState(guest::Be<uint32_t>* /*state*/) { return 1; }

}  // namespace console
