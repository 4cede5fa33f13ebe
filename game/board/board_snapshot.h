#pragma once

#include "game/core/text.h"
#include "game/core/tracked_memory.h"
#include "game/core/types.h"

namespace tavrin {

struct KeyValueFile;

// One position of a board. Puzzles begin with one, and developers can save theirs. Its text file
// has a key for each field except `time` and `rise_offset`.
struct BoardSnapshot : TrackedObject {
  static constexpr int kRows = 12, kColumns = 5;
  static constexpr uint8_t kNoCard = 255;

  Be<float> time;                         // when it was taken
  Text<40> label;                         // +4
  Be<uint8_t> cursor_column, cursor_row;  // +44
  Be<uint8_t> stock_count, second_count;  // +46: crushes left, and removals towards the next
  Be<uint8_t> slow_meter = kNoCard;       // +48
  Be<uint8_t> spare;                      // +49
  Be<uint32_t> score;                     // +52
  Be<uint32_t> card_seed, card_position;  // +56: of the cards to be dealt
  Be<float> rise_offset;                  // +64: of the stack
  Be<uint32_t> level;                     // +68
  Be<double> play_time;                   // +72
  // +80: codes of cards, from the lowest row, which isn't in play yet.
  Be<uint8_t> cells[kRows][kColumns];  // +80

  BoardSnapshot();

  bool ReadFields(KeyValueFile* file);

  // Empties the board. The cursor, the level and the play time stay.
  void Clear();

  // Return false when the file can't be written or isn't there.
  bool Save(const char* path) const;
  bool Load(const char* path);

  // Whether two boards are the same to a player, and whether only their cards are.
  bool Equals(const BoardSnapshot& b) const;
  bool HasSameCells(const BoardSnapshot& b) const;
  // Whether a card has an empty cell under it, and whether some cards already make a hand.
  bool HasGap() const;
  bool HasHand() const;
};
GUEST_SIZE(BoardSnapshot, 144);

}  // namespace tavrin
