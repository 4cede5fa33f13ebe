#pragma once

#include "game/core/title.h"
#include "game/data/tokenizer.h"
#include "game/engine/game_file.h"

namespace tavrin {

// A text file of keys and values: the form of settings, definitions, layouts and screens.
//   card_scale = 0.5          // a comment
//   cursor_idle = "data\models\cursor.mdl"
//   light_direction = (0 -5 4)
//   fonts = { 0 = { font_name = "a" } 1 = { font_name = "b" spacing = 2 } }
// It is read whole at first. Its readers (see key_value_fields.h) then ask in turn whether the
// current token is their key, and go on from there. Letter case counts in keys.
struct KeyValueFile : GameFile {
  static constexpr uint32_t kCapacity = 30'720;  // what is longer is cut

  explicit KeyValueFile(const char* path);
  ~KeyValueFile();

  // For readers. Moves to the next token, or notes that the text has ended.
  void Advance();
  // Whether a text begins with the current token, in any letter case.
  bool IsAt(const char* token) const { return tokenizer.Is(token, false); }
  // Moves from a key to its value, if the current token is the key, or the beginning of it.
  bool MatchKey(const char* key);
  // Moves past a token that has to be there, or past what is there instead.
  void Skip(const char* token);
  // Says in the log what was expected at the current token.
  void Report(const char* expected) const;
  // The same, and nothing more is read. Returns false.
  bool Refuse(const char* expected);

  Ptr<char> text;         // +584: null when there is no such file
  Be<uint32_t> capacity;  // +588
  Tokenizer tokenizer;    // +592
  Be<bool> at_end;        // +608: nothing more is read, as the text has ended or is damaged
  PathBuffer path;        // +609
};
GUEST_SIZE(KeyValueFile, 872);

// Between a key and its value.
inline constexpr title::Text kSeparator{0x820021A8};

}  // namespace tavrin
