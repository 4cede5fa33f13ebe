#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/engine/event_listener.h"
#include "game/engine/timer_table.h"
#include "game/match/match_session.h"
#include "game/profile/catalogue.h"
#include "game/render/camera.h"
#include "game/render/render_context.h"
#include "game/screens/play/game_screen_parts.h"
#include "game/ui/text_grid.h"

// Makes the play screen ready for a game.
namespace tavrin {
namespace {

constexpr uint32_t kStatisticsColumns = 5;

struct ValueName {
  RefPtr<TuningValue> GameScreen::*field;
  title::Text name;
};
constexpr ValueName kValues[] = {
    {&GameScreen::play_value, {0x82013250}},     {&GameScreen::puzzle_value, {0x82013240}},
    {&GameScreen::classic_value, {0x82013230}},  {&GameScreen::endless_value, {0x82013220}},
    {&GameScreen::progress_value, {0x82013210}}, {&GameScreen::goals_value, {0x82013200}},
    {&GameScreen::ready_value, {0x820131F0}},    {&GameScreen::results_value, {0x820131DC}},
    {&GameScreen::warning_value, {0x820131D0}},  {&GameScreen::standings_value, {0x820131C0}},
};

BoardMode BoardModeOf(PlayMode mode) {
  switch (mode) {
    case PlayMode::kClassic:
      return BoardMode::kNormal;
    case PlayMode::kPuzzles:
      return BoardMode::kPuzzle;
    case PlayMode::kEndless:
      return BoardMode::kEndless;
    default:
      return BoardMode::kMatch;
  }
}

void SetUpBoard(GameScreen* screen) {
  if (!screen->board) screen->board = new PlayBoard;
  PlayBoard* const board = screen->board;
  const uint32_t user = GetActiveUserIndex();
  board->SetPuzzle(screen->parameter);
  board->active_user = static_cast<int32_t>(user);
  if (!screen->IsMatch()) SetActiveGameScreen(screen);
  board->mode = BoardModeOf(screen->mode);
  board->SetUp();
  board->SetPlayer(static_cast<int32_t>(user));
  GameScreenBindTheme(screen);
  board->ApplyTheme(screen->theme);
}

void SetUpMarkers(GameScreen* screen) {
  screen->marker_context = SetUpBoardContexts();
  if (!screen->score_chips)
    screen->score_chips = MakeScoreChips(screen->marker_context.get(), screen->theme);
}

void GameScreenSetUpView(GameScreen* screen) {
  if (!screen->results_context) screen->results_context = SetUpResultsContext();
  if (screen->statistics) return;
  const GameConfig* const config = GetGameConfig();
  screen->statistics = new TextGrid;
  TextGrid* const table = screen->statistics.get();
  if (!table) return;
  table->Build(config->stats_rows, kStatisticsColumns);
  table->row_height = config->stats_row_height;
  table->column_width = config->stats_column_width;
  table->SetPosition({config->stats_position.x, config->stats_position.y, 0});
  table->label_offset = {config->stats_label_offset.x, config->stats_label_offset.y, 0};
  screen->results_context->AddDrawable(table);
}

void SetUpGame(GameScreen* screen) {
  SetUpScreenCamera(screen);
  if (TimerIsPaused()) TimerResume();
  const auto uses_list = FindTuningValue(kThemeListValue);
  if (uses_list && uses_list->value != 0) screen->uses_theme_list = true;
  RebuildThemeList();
  screen->scenery = screen->next_scenery = nullptr;
  screen->scenery_is_new = false;
  screen->SetState(PlayState::kLoading);

  SetUpBoard(screen);
  screen->scene_context = SetUpSceneContext(screen->scene_camera);
  screen->curtain = SetUpCurtain();
  SetUpMarkers(screen);
  BuildCameraPath(&screen->eye_path, screen->theme->eye_path);
  BuildCameraPath(&screen->target_path, screen->theme->target_path);
  screen->theme_number = -1;
  GameScreenSetUpView(screen);
  screen->unused_5304[0] = screen->unused_5304[1] = screen->theme->camera_eye;
  for (const ValueName& value : kValues) screen->*value.field = GetOrCreateTuningValue(value.name);
  screen->warning_marker =
      MakeMarker(screen->marker_context.get(), GetGameConfig()->play_marker_model.c_str());
}

}  // namespace

void GameScreenSetUpPlay(GameScreen* screen) {
  if (screen->state != PlayState::kPlaying && screen->state != PlayState::kDealing)
    SetUpGame(screen);
  if (!screen->IsMatch())
    SetEventListener(nullptr);
  else if (const auto match = FindMatchSession())
    SetEventListener(match.get());
  screen->return_screen.Reset();
}

GUEST_FUNCTION(0x821577E0, GameScreenSetUpPlay);
GUEST_FUNCTION(0x82156530, GameScreenSetUpView);

}  // namespace tavrin
