#include <algorithm>

#include "console/time.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/engine/event_listener.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/match/match_cues.h"
#include "game/match/match_rules.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/scene/resource_node.h"
#include "game/screens/play/versus_screen_parts.h"
#include "game/ui/display_panel.h"
#include "game/ui/item_list.h"
#include "game/ui/text_grid.h"

// Makes the screen for two players ready for a match.
namespace tavrin {
namespace {

constexpr title::Text kLevelPanel{0x82005CF8}, kResultPanels[] = {{0x82005CC8}, {0x82005C98}};

struct ValueName {
  RefPtr<TuningValue> VersusScreen::*field;
  title::Text name;
};
constexpr ValueName kValues[] = {
    {&VersusScreen::speed_value, kSpeedRule},     {&VersusScreen::junk_value, kJunkRule},
    {&VersusScreen::play_value, {0x82005DC0}},    {&VersusScreen::score_value_a, {0x82005DB4}},
    {&VersusScreen::score_value_b, {0x82005DA8}}, {&VersusScreen::results_value, {0x82005D4C}},
};
constexpr title::Text kNames[] = {{0x82005D98}, {0x82005D88}};
constexpr title::Text kPictures[] = {{0x82005D74}, {0x82005D60}};

// Both players get the same cards.
void SetUpBoards(VersusScreen* screen) {
  const int32_t seed =
      static_cast<int32_t>(console::Time()) | 1;  // with 0, each board would choose its own
  for (int i = 0; i < VersusScreen::kPlayers; ++i) {
    if (!screen->boards[i]) screen->boards[i] = new PlayBoard;
    PlayBoard* const board = screen->boards[i];
    board->mode = BoardMode::kVersus;
    board->preset_seed = seed;
    board->SetUp();
    if (i == 0)
      board->active_user = static_cast<int32_t>(GetActiveUserIndex());
    else
      board->SetClock(Clock::kSecondPlayer);
    board->SetScore(GetGameConfig()->versus_start_score);
  }
  PlaceBoards(screen);
}

void SetUpResults(VersusScreen* screen) {
  if (!screen->results_context) screen->results_context = SetUpResultsContext();
  if (screen->statistics) return;
  screen->statistics = MakeTextGrid(GetGameConfig()->versus_stats, VersusScreen::kPlayers);
  if (screen->statistics) screen->results_context->AddDrawable(screen->statistics.get());
}

void BindEffects(VersusScreen* screen) {
  if (!screen->end_effect)
    screen->end_effect = FindDefinition(GetSettings()->game_over_effect.c_str());
  screen->level_effect = FindDefinition(kRaiseCue);
  if (screen->unused_5224[0]) return;
  std::ranges::transform(kMatchCues, screen->unused_5224, FindDefinition);
}

void BindPanels(VersusScreen* screen) {
  if (!screen->results_list) {
    screen->results_list = GetOrLoadResource<ItemList>(kResultsList);
    if (screen->results_list) screen->results_list->SetShown(false);
  }
  screen->level_panel = GetOrLoadResource<DisplayPanel>(kLevelPanel);
  for (int i = 0; i < VersusScreen::kPlayers; ++i)
    screen->result_panels[i] = FindResource<DisplayPanel>(kResultPanels[i]);
}

void BindValues(VersusScreen* screen) {
  for (const ValueName& value : kValues) screen->*value.field = GetOrCreateTuningValue(value.name);
  for (int i = 0; i < VersusScreen::kPlayers; ++i) {
    screen->name_values[i] = GetOrCreateTuningValue(kNames[i]);
    screen->picture_values[i] = GetOrCreateTuningValue(kPictures[i]);
  }
}

// Markers at the height that a stack must not reach.
void SetUpMarkers(VersusScreen* screen) {
  const GameConfig* const config = GetGameConfig();
  for (int i = 0; i < VersusScreen::kPlayers; ++i) {
    screen->markers[i] =
        MakeMarker(screen->marker_context.get(), config->versus_marker_model.c_str());
    if (screen->markers[i])
      screen->markers[i]->SetPosition(Float3{0, config->versus_theme.stack_limit, 0} +
                                      Float3(screen->boards[i]->origin) +
                                      Float3(config->marker_offset));
  }
}

}  // namespace

void PlaceBoards(VersusScreen* screen) {
  const GameConfig* const config = GetGameConfig();
  const Float2 centre = config->versus_theme.board_position;
  screen->boards[0]->origin = {centre.x - config->board_separation, centre.y, 0};
  screen->boards[1]->origin = {centre.x + config->board_separation, centre.y, 0};
}

void VersusSetUp(VersusScreen* screen) {
  if (screen->state == PlayState::kPlaying) return;
  SetUpScreenCamera(screen);
  for (const Clock clock : {Clock::kGame, Clock::kSecondPlayer})
    if (TimerIsPaused(clock)) TimerResume(clock);
  SetEventListener(nullptr);  // there are no other machines to tell
  VersusSetState(screen, PlayState::kLoading);
  SetActiveGameScreen(screen);
  SetUpBoards(screen);

  ThemeRecord* const theme = &GetGameConfig()->versus_theme;
  screen->theme = theme;
  screen->scenery = LoadTheme(theme);
  screen->scenery_is_new = true;
  for (PlayBoard* const board : screen->boards) board->ApplyTheme(theme);
  PlaceBoards(screen);  // the theme has put both in the middle

  screen->scene_context = SetUpSceneContext(screen->scene_camera);
  screen->curtain = SetUpCurtain();
  screen->marker_context = SetUpBoardContexts();
  BuildCameraPath(&screen->eye_path, theme->eye_path);
  BuildCameraPath(&screen->target_path, theme->target_path);
  FlyCamera(screen->scene_camera.get(), screen->eye_path, screen->target_path, theme, 0);
  screen->unused_5080 = -1;
  screen->unused_5152 = FindResource<RenderContext>(kScreenEffectsContext);
  screen->unused_5200[0] = screen->unused_5200[1] = theme->camera_eye;
  SetUpResults(screen);
  BindEffects(screen);
  BindPanels(screen);
  BindValues(screen);
  SetUpMarkers(screen);
  screen->level = 1u;
  ApplyLevel(screen);
}

GUEST_ALIAS(0x82104DB8, VersusScreenBeginMatch, VersusSetUp);
GUEST_ALIAS(0x82104640, VersusSetupStatsPanel, SetUpResults);

}  // namespace tavrin
