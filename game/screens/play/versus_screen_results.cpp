#include <algorithm>

#include "game/board/play_board.h"
#include "game/core/cubic_curve.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/timer_table.h"
#include "game/render/render_context.h"
#include "game/scene/screen_context.h"
#include "game/screens/page_parts.h"
#include "game/screens/play/versus_screen_parts.h"
#include "game/ui/item_list.h"
#include "game/ui/text_grid.h"

// After a match, both players see their statistics side by side.
namespace tavrin {
namespace {

constexpr title::Double kNoLock{0x82004E38};

bool IsStickLocked(const VersusScreen* screen) {
  if (screen->stick_lock_time == kNoLock) return false;
  const double passed = (TimerGetTime() - screen->stick_lock_time) / TimerGetScale();
  return !(passed > GetSettings()->repeat_delay);
}

void VersusScrollStatsByStick(VersusScreen* screen) {
  if (!screen->statistics) return;
  for (const PlayBoard* const board : screen->boards) {
    if (!IsStickLocked(screen) && ScrollByPad(&screen->first_row, GetPadStateChecked(board->user),
                                              GetGameConfig()->versus_stats.scroll_rate))
      VersusRefreshStatsList(screen);
  }
}

}  // namespace

void VersusRefreshStatsList(VersusScreen* screen) {
  TextGrid* const table = screen->statistics.get();
  if (!table) return;
  table->ClearCells();
  const StatRows rows = GetVersusStatRows();
  const uint32_t first = table->ScrollTo(&screen->first_row, rows.count);
  const Vector2& place = GetGameConfig()->versus_stats.position;
  table->SetPosition({place.x, place.y, 0});
  for (uint32_t line = 0; line < std::min(+table->rows, rows.count - first); ++line) {
    const uint32_t statistic = rows.rows[first + line];
    const TextGridRowFormat format = GetStatFormat(statistic);
    table->SetRowFormat(line, format);
    table->SetRowLabelByKey(line, StatLabelKey(statistic));
    for (int i = 0; i < VersusScreen::kPlayers; ++i)
      table->SetCell(line, i, screen->boards[i]->statistics[statistic]);
  }
  for (int i = 0; i < VersusScreen::kPlayers; ++i) table->SetColumnHeader(i, "");
  table->shown_columns = uint32_t{VersusScreen::kPlayers};
}

void VersusSetBoardsFade(VersusScreen* screen, float fade) {
  for (PlayBoard* const board : screen->boards)
    if (board) board->SetTextAlpha(1 - fade);
}

void VersusResultsStep(VersusScreen* screen) {
  // Objects that the list creates belong to the screen.
  const RefPtr<ScreenContext> context = GetCurrentScreenContext();
  SetCurrentScreenContext(screen->context);
  const float time = screen->state.Seconds();
  const float progress = std::min(1.0f, time / GetSettings()->ease_duration);
  VersusSetBoardsFade(screen, EvalSmoothCurve(progress));
  VersusScrollStatsByStick(screen);
  if (screen->results_list) screen->results_list->Update();
  SetCurrentScreenContext(context);
}

void HideVersusResults(VersusScreen* screen) {
  if (screen->results_context) screen->results_context->enabled = false;
  if (screen->results_list) screen->results_list->SetShown(false);
  SetValue(screen->results_value, false);
}

GUEST_FUNCTION(0x82102170, VersusRefreshStatsList);
GUEST_FUNCTION(0x821023B8, VersusScrollStatsByStick);
GUEST_FUNCTION(0x82101D48, VersusSetBoardsFade);
GUEST_ALIAS(0x821034C0, VersusIntroStep, VersusResultsStep);

}  // namespace tavrin
