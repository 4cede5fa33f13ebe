#include <algorithm>

#include "game/board/board_base.h"
#include "game/board/board_cursor.h"
#include "game/board/board_slots.h"
#include "game/data/settings_object.h"
#include "game/data/theme_record.h"

namespace tavrin {
namespace {

bool RisesByItself(const BoardBase* board) {
  return !board->hold_rise && board->mode != BoardMode::kLesson &&
         board->mode != BoardMode::kEndless;
}

// Grows with the level, up to a limit.
float LevelSpeed(const BoardBase* board) {
  const SettingsObject& settings = *GetSettings();
  const float cell = settings.cell_height, max = settings.max_rise_speed * cell;
  const float more = static_cast<float>(board->level) * (settings.level_rise_speed * cell);
  const float speed = settings.base_rise_speed * cell + more;
  return max > speed ? speed : max;
}

}  // namespace

void BoardUpdateRise(BoardBase* board) {
  const SettingsObject& settings = *GetSettings();
  if (board->raise != 0) board->hold_rise = false;
  const float speed = RisesByItself(board) ? LevelSpeed(board) : 0;
  // The player can raise it just as fast in slow motion.
  const float max = settings.max_rise_speed * settings.cell_height;
  const float scale = static_cast<float>(TimerGetScale(board->clock));
  board->rise_speed = (max / scale - speed) * board->raise + speed;

  if (board->theme && !(board->theme->stack_limit > board->StackHeight())) return;
  const float seconds = static_cast<float>(TimerGetDelta(board->clock));
  board->rise_offset += board->rise_speed * seconds;
  while (settings.cell_height > 0 && board->rise_offset > settings.cell_height) {
    board->rise_offset -= settings.cell_height;
    board->InsertRow();
  }
}

int32_t BoardBase::InsertRow() {
  if (rows.empty()) return 0;
  const auto& top = rows.back().cells;
  if (std::any_of(std::begin(top), std::end(top), [](BoardPiece* piece) { return piece; }))
    rows.push_back({});
  for (uint32_t row = rows.size() - 1; row > 0; --row) rows[row] = rows[row - 1];
  FillRow(0);
  OnRowInserted();
  if (cursor_row < kHighestCursor) ++cursor_row;
  ShowCursorCell(this);
  return 0;
}

GUEST_FUNCTION(0x8211A848, BoardUpdateRise);
GUEST_ALIAS(0x821193B8, BoardInsertBottomRow, BoardBase::InsertRow);

}  // namespace tavrin
