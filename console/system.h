#pragma once

#include "guest/scalar.h"

namespace console {

// The player's language: that of the setting "language", or else of the player's system, or else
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

// Whether the player's own music plays. There is none, so the answer is a failure and the state
// stays as it was: the game's music may play.
inline uint32_t QueryMusicPlayerState(guest::Be<uint32_t>* /*state*/) { return 1; }

}  // namespace console
