#include <cmath>

#include "game/board/board_cursor.h"
#include "game/board/board_effects.h"
#include "game/board/board_slots.h"
#include "game/data/settings_object.h"
#include "game/input/pad_state.h"
#include "game/profile/save_data.h"

// What the player does with the pad. Held directions repeat as fast in slow motion.
namespace tavrin {
namespace {

constexpr title::Double kAtOnce{0x82004E38};  // as the last move's time: the next needn't wait

double Now() { return TimerGetRawTime(); }

// If the clock was set back, a time that is yet to come must not hold up the next move.
void ForgetFuture(Be<double>* time) {
  if (*time > Now()) *time = 0;
}

bool MayRepeat(double last, float delay) { return last == kAtOnce || Now() - last > delay; }

void SwapByStick(BoardBase* board, float delay) {
  if (!board->stick_swap_enabled || !MayRepeat(board->swap_time, delay)) return;
  const int direction = Pushed(GetPadState(board->user)->right_stick.x);
  if (direction == 0) return;
  board->SwapSideways(direction > 0, true);
  board->swap_time = Now();
}

void MoveByStick(BoardBase* board, float delay) {
  // The other stick has priority.
  if (!board->stick_enabled || Pushed(GetPadState(board->user)->right_stick.x)) return;
  if (!MayRepeat(board->stick_time, delay)) return;
  const Float2 stick = GetPadState(board->user)->left_stick;
  const int right = Pushed(stick.x), up = Pushed(stick.y);
  if (right > 0) board->CursorRight();
  if (right < 0) board->CursorLeft();
  if (up > 0) board->CursorUp();
  if (up < 0) board->CursorDown();
  if (right != 0 || up != 0) board->stick_time = Now();
}

// Moves the cursor if any of these buttons is a direction, and returns whether one is.
bool MoveByPad(BoardBase* board, uint32_t buttons) {
  if (buttons & kPadUp) board->CursorUp();
  if (buttons & kPadDown) board->CursorDown();
  if (buttons & kPadLeft) board->CursorLeft();
  if (buttons & kPadRight) board->CursorRight();
  if (!(buttons & (kPadUp | kPadDown | kPadLeft | kPadRight))) return false;
  board->pad_time = Now();
  return true;
}

// The title can also do this without the effect.
void BoardCursorUp(BoardBase* board, bool effect) {
  if (board->cursor_row < BoardBase::kHighestCursor) {
    ++board->cursor_row;
    if (effect) SpawnCursorMoveEffect(board);
  }
  ShowCursorCell(board);
}

void BoardHandleButtons(BoardBase* board) {
  ForgetFuture(&board->pad_time);
  if (board->frozen) return;
  const PadState& pad = *GetPadState(board->user);
  if (board->mode != BoardMode::kPuzzle && board->button_swap_enabled) {
    // Lessons expect the cursor where the card went.
    const bool follows =
        board->mode == BoardMode::kLesson || TestSaveOption(SaveData::kCursorFollows);
    if (pad.Pressed(kPadX)) board->SwapSideways(false, follows);
    if (pad.Pressed(kPadB)) board->SwapSideways(true, follows);
  }
  if (board->crush_enabled && pad.Pressed(kPadA)) board->Crush();
  if (!board->pad_enabled || MoveByPad(board, pad.buttons & ~pad.previous_buttons)) return;
  if (MayRepeat(board->pad_time, GetSettings()->repeat_delay)) MoveByPad(board, pad.buttons);
}

}  // namespace

void BoardBase::CursorUp() { BoardCursorUp(this, true); }

void BoardBase::CursorDown() {
  if (cursor_row > kLowestCursor) {
    --cursor_row;
    SpawnCursorMoveEffect(this);
  } else {
    cursor_row = kLowestCursor;
  }
  ShowCursorCell(this);
}

void BoardBase::CursorLeft() {
  if (cursor_column > 0) {
    --cursor_column;
    SpawnCursorMoveEffect(this);
  } else {
    cursor_column = 0;
  }
  ShowCursorCell(this);
}

void BoardBase::CursorRight() {
  constexpr int32_t kLast = BoardRow::kColumns - 1;
  if (cursor_column < kLast) {
    ++cursor_column;
    SpawnCursorMoveEffect(this);
  } else {
    cursor_column = kLast;
  }
  ShowCursorCell(this);
}

void BoardHandleStickInput(BoardBase* board) {
  ForgetFuture(&board->swap_time);
  ForgetFuture(&board->stick_time);
  if (!board->input_enabled) return;
  const SettingsObject& settings = *GetSettings();
  const float delay =
      board->mode == BoardMode::kLesson ? settings.tutorial_repeat_delay : settings.repeat_delay;
  SwapByStick(board, delay);
  MoveByStick(board, delay);
  BoardHandleButtons(board);
}

GUEST_FUNCTION(0x82118210, BoardCursorUp);
GUEST_ALIAS(0x82118278, BoardCursorDown, BoardBase::CursorDown);
GUEST_ALIAS(0x821182E0, BoardCursorLeft, BoardBase::CursorLeft);
GUEST_ALIAS(0x82118348, BoardCursorRight, BoardBase::CursorRight);
GUEST_FUNCTION(0x8211AA38, BoardHandleStickInput);
GUEST_FUNCTION(0x821198B0, BoardHandleButtons);

}  // namespace tavrin
