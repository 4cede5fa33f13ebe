#include "console/format.h"
#include "game/board/play_board_slots.h"
#include "game/input/pad_state.h"

namespace tavrin {
namespace {

constexpr title::Text kBoardFileFormat{0x8200CB98};
constexpr title::Global<Be<uint32_t>> kSavedBoards{0x826F38AC};
constexpr uint8_t kNoCard = BoardSnapshot::kNoCard;

// The next rank of the same suit. After the last one of the first suit comes the special card, and
// then an empty cell.
uint8_t NextRank(uint8_t code) {
  if (code == kNoCard) return 0;
  return code + 4 > CardValue::kSpecialCode ? kNoCard : code + 4;
}
uint8_t NextSuit(uint8_t code) {
  return code < CardValue::kSpecialCode ? (code & ~3) | ((code + 1) & 3) : code;
}

}  // namespace

void HandleBoardEditorInput(PlayBoard* board) {
  if (!board->frozen) return;
  const PadState* const pad = GetPadStateChecked(board->active_user);
  BoardSnapshot* const state = board->TakeSnapshot();
  if (state->cursor_row >= BoardSnapshot::kRows || state->cursor_column >= BoardSnapshot::kColumns)
    return;
  Be<uint8_t>& card = state->cells[state->cursor_row][state->cursor_column];
  if (pad->Pressed(kPadA)) {
    card = NextRank(card);
  } else if (pad->Pressed(kPadB)) {
    card = NextSuit(card);
  } else if (pad->Pressed(kPadX)) {
    state->stock_count = state->stock_count >= BoardBase::kMaxCrushes ? 0 : state->stock_count + 1;
  } else {
    if (pad->Pressed(kPadY)) {
      char path[260];
      console::Format(path, kBoardFileFormat, +*kSavedBoards);
      state->Save(path);
      ++*kSavedBoards;
    }
    return;
  }
  board->RestorePosition(*state);
}

GUEST_FUNCTION(0x821323A0, HandleBoardEditorInput);

}  // namespace tavrin
