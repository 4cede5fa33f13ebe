#include <algorithm>

#include "console/format.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/engine/timer_table.h"
#include "game/profile/achievements.h"
#include "game/profile/save_data.h"
#include "game/screens/page_parts.h"
#include "game/screens/play/game_screen_parts.h"
#include "game/ui/text_grid.h"

// What the play screen shows beside the board: panels, the progress of the theme, statistics.
namespace tavrin {
namespace {

// A goal starts when these parts of a theme's time have passed.
constexpr title::Double kFirstGoal{0x820049D0}, kSecondGoal{0x82008FD0};
constexpr title::Float kRowsPerSecond{0x8200AB80};

constexpr uint32_t kFastStartLevel = 7;
constexpr uint32_t kAllHands[] = {17, 18, 19, 20, 21, 22, 23, 24, 25, 26, kStatFirstChain};

// Whether a game that began at the lowest level already has every kind of hand, and a chain.
bool HasStartedFast(PlayBoard* board) {
  return board->level == kFastStartLevel && board->mode == BoardMode::kNormal &&
         board->start_level == 1u &&
         std::ranges::all_of(kAllHands, [&](uint32_t i) { return board->statistics[i] != 0u; });
}

}  // namespace

void GameScreenProgressStep(GameScreen* screen) {
  const auto progress_at = [&](double time) {
    const auto left = static_cast<float>(screen->theme_end_time - time);
    return 1 - left / GetGameConfig()->stage_period;
  };
  const double now = TimerGetTime();
  const float old = progress_at(now - TimerGetDelta()), progress = progress_at(now);
  SetValue(screen->progress_value, progress);
  if (screen->mode == PlayMode::kClassic && HasStartedFast(screen->board))
    AwardAchievementAsync(kAwardFastStart);

  const bool has_goals = screen->mode == PlayMode::kClassic || screen->mode == PlayMode::kEndless;
  if (!has_goals || !GetGameConfig()->progress_events) return;
  const auto passes = [&](double mark) {
    return old < static_cast<float>(mark) && progress >= mark;
  };
  if (passes(kFirstGoal) || passes(kSecondGoal)) screen->board->StartGoal();
}

void GameScreenShowState(GameScreen* screen) {
  const bool playing = screen->state == PlayState::kPlaying;
  const bool shown = playing || screen->state == PlayState::kClosing;
  SetValue(screen->play_value, shown);
  switch (screen->mode) {
    case PlayMode::kPuzzles:
      return SetValue(screen->puzzle_value, playing);
    case PlayMode::kClassic:
      SetValue(screen->classic_value, shown);
      break;
    case PlayMode::kEndless:
      SetValue(screen->endless_value, shown);
      break;
    default:
      return;
  }
  SetValue(screen->goals_value, shown);
  SetValue(screen->standings_value, shown);
}

void ShowSigns(bool watching) {
  // Each name is both the key of a text and the value by which a panel finds it.
  constexpr const char* kSigns[] = {"signs_crush",  "signs_slow",       "signs_swap",
                                    "signs_raise",  "moves_in_puzzles", "keys_in_puzzles",
                                    "signs_puzzle", "signs_results"};
  for (const char* const sign : kSigns) {
    Text<40> key;
    console::Format(key, watching ? "%s_watching" : "%s", sign);
    GetOrCreateTuningValue(sign)->SetText(key.c_str());
  }
}

void GameScreenFillStatsTable(GameScreen* screen) {
  TextGrid* const table = screen->statistics.get();
  if (!table) return;
  table->ClearCells();
  const GameConfig* const config = GetGameConfig();
  table->SetPosition({config->stats_position.x, config->stats_position.y, 0});
  const StatRows rows = GetPlayStatRows();
  const uint32_t first = table->ScrollTo(&screen->first_row, rows.count);
  table->shown_columns = 3u;
  if (screen->IsMatch()) return;

  // This game, the best one, and all games together.
  const StatTable* const columns[] = {&screen->board->statistics, GetBestGameStatistics(),
                                      GetTotalStatistics()};
  for (uint32_t line = 0; line < std::min(+table->rows, rows.count - first); ++line) {
    const uint32_t statistic = rows.rows[first + line];
    table->SetRowLabelByKey(line, StatLabelKey(statistic));
    for (uint32_t i = 0; i < std::size(columns); ++i)
      table->SetCell(line, i, (*columns[i])[statistic]);
  }
  for (uint32_t i = 0; i < std::size(columns); ++i) table->SetColumnHeader(i, "");
}

void GameScreenScrollStats(GameScreen* screen) {
  if (screen->statistics && ScrollByPad(&screen->first_row, GetActivePadState(), kRowsPerSecond))
    GameScreenFillStatsTable(screen);
}

GUEST_FUNCTION(0x82152130, GameScreenProgressStep);
GUEST_ALIAS(0x82151D78, GameScreenUpdateHudValues, GameScreenShowState);
GUEST_FUNCTION(0x82151960, GameScreenFillStatsTable);
GUEST_FUNCTION(0x82151BC8, GameScreenScrollStats);

}  // namespace tavrin
