#pragma once

#include "game/core/map.h"
#include "game/core/text.h"
#include "game/engine/resource.h"

namespace tavrin {

// A key in a string table: a text that lies in the table, or any other to find it by.
struct WideKey {
  Ptr<const WideUnit> text;
};
bool operator==(const WideKey& a, const WideKey& b);
bool operator<(const WideKey& a, const WideKey& b);

// The game's texts in one language, by key. They come from a file of 16-bit units with a byte-order
// mark:
//   play {Play}  // a comment
//   help {Swap two cards side by side
//   until they make a hand.}
struct StringTable : Extends<StringTable, Resource> {
  static constexpr int32_t kKind = 18;

  Map<WideKey, Ptr<const WideUnit>> entries;  // +88: keys and texts lie in the file's text
  Vector<WideUnit> text;                      // +100
  Vector<Vector<WideUnit>> old_texts;         // +116: of earlier loads, as elements still show them

  // Null when there is no text of this key. The text stays in place as long as the table.
  const WideUnit* Find(const char* key);
};
GUEST_SIZE(StringTable, 132);

// The texts of the player's language; null before they are loaded, or without such a file.
inline constexpr title::Global<RefPtr<StringTable>> kLanguageTexts{0x82702F60};
RefPtr<StringTable> GetLanguageTexts();

// The folder of files in the player's language: "en", "de" and so on.
const char* GetLanguageFolder();
// The player's language may have its own version of a file, at a path that the format makes of the
// folder and the file's name. Returns that path if it exists, else the one given.
PathBuffer PathForLanguage(const char* format, const char* path);

}  // namespace tavrin
