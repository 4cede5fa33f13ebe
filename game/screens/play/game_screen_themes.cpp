#include <algorithm>

#include "console/time.h"
#include "game/board/board_replay.h"
#include "game/board/goal.h"
#include "game/board/play_board.h"
#include "game/core/weight_curves.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/app_state.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/match/match_cues.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/scene/definition.h"
#include "game/scene/resource_node.h"
#include "game/screens/play/game_screen_parts.h"
#include "game/sound/sound_group.h"
#include "game/ui/item_list.h"

// How a game goes from theme to theme. Each change happens behind a closed curtain, without music.
namespace tavrin {
namespace {

// Definitions that a game may need at any time.
constexpr title::Text kPlayEffects[] = {{0x82012DC8}, {}, {0x8200A028}, {0x82009FFC}};
constexpr title::Text kBoardExtra{0x82012DA0};

// The first theme from this index on that the player owns, or else the one at this index.
ThemeRecord* OwnedThemeFrom(uint32_t place) {
  const uint32_t count = GetThemeCount();
  for (uint32_t i = 0; i < count; ++i) {
    ThemeRecord* const theme = GetThemeAt((place + i) % count);
    if (OwnsTheme(theme->unlock_index)) return theme;
  }
  return GetThemeAt(place);
}

// The theme with this index in the game's sequence.
ThemeRecord* ThemeAt(const GameScreen* screen, uint32_t place) {
  if (screen->mode == PlayMode::kPuzzles || GetThemeCount() == 0)
    return &GetGameConfig()->level_theme;
  if (screen->mode == PlayMode::kEndless) return OwnedThemeFrom(place);
  const BoardReplay* const replay = screen->board ? screen->board->replay.get() : nullptr;
  if (replay && !replay->themes.empty())
    return GetTheme(replay->themes[place % replay->themes.size()]);
  if (const uint32_t length = screen->uses_theme_list ? CountThemeList() : 0) {
    const uint8_t id = GetThemeList()[place % length];
    if (id != SaveData::kListEnd) return GetTheme(id);
  }
  return GetThemeAt(place);
}

// Puts the marker at the height that the stack must not reach.
void PlaceWarningMarker(GameScreen* screen) {
  if (!screen->warning_marker) return;
  const ThemeRecord* const theme = screen->theme;
  const Float3 offset = GetGameConfig()->marker_offset;
  screen->warning_marker->SetPosition({offset.x + theme->board_position.x,
                                       offset.y + theme->stack_limit + theme->board_position.y,
                                       offset.z});
}

void DropScenery(GameScreen* screen) {
  ItemList* const list = screen->scenery.get();
  if (!list || screen->scenery == screen->next_scenery) return;
  list->ReleaseObjects();
  list->SetShown(false);
  // Only the cache and this screen hold it.
  if (list->reference_count == 2) RemoveCachedResource(screen->scenery);
}

// Loads what the next theme shows and plays.
void GameScreenPrepareNextTheme(GameScreen* screen) {
  screen->next_scenery = LoadTheme(screen->next_theme);
  if (screen->next_scenery && screen->next_scenery != screen->scenery)
    screen->next_scenery->respawn_pending = true;
}

}  // namespace

void GameScreenBindTheme(GameScreen* screen) {
  screen->theme = screen->next_theme = ThemeAt(screen, 0);
  GameScreenPrepareNextTheme(screen);
  if (!screen->IsMatch()) {
    if (!screen->results_list) screen->results_list = GetOrLoadResource<ItemList>(kResultsList);
    if (screen->results_list) screen->results_list->SetShown(false);
  }
  if (screen->end_effect) return;
  screen->end_effect = FindDefinition(GetSettings()->game_over_effect.c_str());
  for (size_t i = 0; i < std::size(kPlayEffects); ++i)
    if (kPlayEffects[i].address) screen->play_effects[i] = FindDefinition(kPlayEffects[i]);
  std::transform(kMatchCues + kMatchWonCue, std::end(kMatchCues), screen->board_cues + 2,
                 FindDefinition);
  screen->board_cues[8] = FindDefinition(kBoardExtra);
}

void GameScreenNextTheme(GameScreen* screen) {
  GameScreenShowTheme(screen, screen->theme_number + 1u);
  screen->theme_end_time = TimerGetTime() + GetGameConfig()->stage_period;
  screen->board->end_time = +screen->theme_end_time;  // for recordings
}

void GameScreenShowTheme(GameScreen* screen, uint32_t number) {
  const uint32_t count = std::max(GetThemeCount(), 1u);
  screen->theme_number = static_cast<int32_t>(number % count);
  screen->theme = ThemeAt(screen, screen->theme_number);
  if (screen->next_theme != screen->theme) {  // anyone watching a recording may jump
    screen->next_theme = screen->theme;
    GameScreenPrepareNextTheme(screen);
  }
  if (screen->mode != PlayMode::kPuzzles && screen->mode != PlayMode::kEndless)
    PlaceWarningMarker(screen);
  screen->board->ApplyTheme(screen->theme);
  PlaceGoalCards(screen->board);  // the board's next update comes after this frame
  screen->theme_frame = TimerGetFrameCount();

  DropScenery(screen);
  screen->scenery = screen->next_scenery;
  screen->next_theme = ThemeAt(screen, (screen->theme_number + 1u) % count);
  GameScreenPrepareNextTheme(screen);
  screen->scenery_is_new = true;
  if (!screen->scenery) return;
  while (!screen->scenery->IsReady() && IsRunning()) console::SleepMilliseconds(1);
  screen->scenery->SetShown(true);
}

void GameScreenRecordThemes(GameScreen* screen) {
  BoardReplay* const replay = screen->board->replay.get();
  if (!replay) return;
  Vector<Be<uint8_t>> themes;
  for (uint32_t i = 0; i < GetThemeCount(); ++i)
    themes.push_back(static_cast<uint8_t>(ThemeAt(screen, i)->unlock_index));
  replay->themes = themes;
}

void GameScreenUpdateTheme(GameScreen* screen) {
  const auto left = static_cast<float>(screen->curtain_time - TimerGetTime());
  const float distance = 2 * std::abs(left / GetSettings()->stage_fade_half_time);
  float closed = 0;
  if (distance < 1)
    closed = BellCurveWeight(0.5f * (distance + 1));
  else
    screen->curtain_time = screen->theme_end_time;
  if (screen->curtain) SetCurtain(screen->curtain.get(), closed);
  if (screen->music) screen->music->volume = 1 - closed;
  if (screen->theme_end_time < TimerGetTime()) GameScreenNextTheme(screen);
  PlaceScoreChips(screen->score_chips.get(), screen->theme);
}

void GameScreenApplyLights(GameScreen* screen) { ApplyThemeLights(screen->theme); }

GUEST_ALIAS(0x82156040, GameScreenBindStage, GameScreenBindTheme);
GUEST_ALIAS(0x821552F8, GameScreenPrepareNextStage, GameScreenPrepareNextTheme);
GUEST_ALIAS(0x82155400, GameScreenAdvanceStage, GameScreenNextTheme);
GUEST_ALIAS(0x821557F0, GameScreenStageTransition, GameScreenUpdateTheme);
GUEST_ALIAS(0x82151F18, GameScreenPublishSceneSlots, GameScreenApplyLights);

}  // namespace tavrin
