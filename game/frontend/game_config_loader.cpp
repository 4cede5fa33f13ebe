#include <algorithm>

#include "game/data/game_config.h"
#include "game/data/key_value_fields.h"
#include "game/engine/app_state.h"
#include "game/engine/display_size.h"
#include "game/engine/file_index.h"
#include "game/engine/hot_reload.h"
#include "game/frontend/pixel_units.h"
#include "game/frontend/start_settings.h"
#include "game/profile/catalogue.h"
#include "game/scene/definition.h"
#include "game/ui/bar_meter.h"

namespace tavrin {
namespace {

constexpr title::Text kFile{0x820117B0}, kWatchedFile{0x82011810};
constexpr title::Global<console::FileTime> kLastCheck{0x826F3CE0};

// The other fields say how a carousel moves, not where it lies.
void ApplyPlace(CarouselPlace* place) {
  FromPixels(place->position, place->item_step, place->focus_offset);
}

void ApplyTable(TableLook* table) {
  FromPixels(table->position, table->header_offset, table->label_offset, table->row_height,
             table->column_width);
}

void ApplyPixels(GameConfig* config) {
  FromPixels(config->versus_name_pos, config->versus_picture_pos, config->versus_level_pos,
             config->versus_score_a_pos, config->versus_score_b_pos, config->versus_clock_pos,
             config->versus_wins_pos, config->versus_panel_scale, config->versus_panel_offset);
  FromPixels(config->meter_position, config->meter_size, config->meter_label_position,
             config->meter_value_offset, config->meter_frame_position, config->meter_frame_size);
  FromPixels(config->clock_position, config->clock_size, config->clock_label_position,
             config->clock_label_size, config->clock_value_position, config->clock_value_size,
             config->clock_face_pos, config->clock_face_size);
  FromPixels(config->stats_position, config->stats_label_offset, config->stats_header_offset,
             config->stats_row_height, config->stats_column_width);
  FromPixels(config->leader_rank_pos, config->leader_name_pos, config->leader_picture_pos,
             config->leader_score_pos, config->leader_row_spacing);
  FromPixels(config->chain_effect_pos, config->chain_icon_size, config->level_marker_pos,
             config->label_rise);
  FromPixels(config->goal_text_position, config->goal_text_size, config->result_position,
             config->result_size, config->advice_position);
  ApplyTable(&config->versus_stats);
  ApplyTable(&config->player_stats_table);
  for (CarouselPlace* const place :
       std::initializer_list<CarouselPlace*>{&config->shop_carousel, &config->level_select_carousel,
                                             &config->page_carousel, &config->options_carousel})
    ApplyPlace(place);
  LeaderboardLook& leaders = config->leader_carousel;
  FromPixels(leaders.position, leaders.item_step, leaders.focus_offset);
  LobbyLook& lobby = config->lobby_textures;
  FromPixels(lobby.panel_distance, lobby.panel_y, lobby.panel_x, lobby.table_offset);
}

void PostProcessGameConfig() {
  GameConfig& config = *GetGameConfig();
  // A game that is played holds on to its themes.
  if (GetActiveGameScreen()) config.theme_files.resize(config.themes.size());
  LoadThemeFiles(&config.theme_files, &config.themes);
  ReadThemeRecord(&config.versus_theme_file, &config.versus_theme);
  ReadThemeRecord(&config.level_theme_file, &config.level_theme);
  ReadThemeRecord(&config.tutorial_theme_file, &config.tutorial_theme);

  ApplyPixels(&config);
  for (ImageSpec* const bar : {&config.left_bar, &config.left_back_bar, &config.left_glow_bar,
                               &config.right_bar, &config.right_back_bar, &config.right_glow_bar})
    PrepareImage(bar);
  PointDown(&config.gravity);
  PointDown(&config.level_gravity);
  std::ranges::stable_sort(config.chain_effects, {},
                           [](const NumberedDefinitionEntry& entry) { return +entry.number; });
  NormalizeStagePaths(&config.stages);
}

void ReadGameConfig() {
  KeyValueFile file(kFile);
  ReadAllFields(&file, GetGameConfig());
  PostProcessGameConfig();
}

// Finishes a theme once the definitions can be found.
void ThemeRecordBindDefinitions(ThemeRecord* theme) {
  NormalizePathInPlace(&theme->item_list);
  Be<float>& x = theme->points_position.x;
  x = MulAdd(GetScreenAspect(), 0.5f, x * kPixel);
  FromPixels(theme->points_position.y);
  for (int i = 0; i < ThemeRecord::kPopupLayers; ++i) {
    theme->popup_definitions[i].clear();
    for (const PathBuffer& name : theme->popup_effects[i])
      theme->popup_definitions[i].push_back(FindDefinition(name.c_str()));
  }
}

}  // namespace

void LoadGameConfig() {
  if (FileExists(kFile)) ReadGameConfig();
}

void ReloadGameConfigIfChanged() {
  if (!WasWrittenSince(kWatchedFile, kLastCheck)) return;
  ReadGameConfig();
  RebuildContentLists();  // they point at the records, which were read again
}

void ResolveGameConfigDefinitions() {
  GameConfig& config = *GetGameConfig();
  for (ThemeRecord& theme : config.themes) ThemeRecordBindDefinitions(&theme);
  ThemeRecordBindDefinitions(&config.versus_theme);
  ThemeRecordBindDefinitions(&config.tutorial_theme);
  ThemeRecordBindDefinitions(&config.level_theme);
}

GUEST_FUNCTION(0x821501B0, ReloadGameConfigIfChanged);
GUEST_ALIAS(0x8214A090, BindConfigThemeDefinitions, ResolveGameConfigDefinitions);
GUEST_FUNCTION(0x82164CC0, ThemeRecordBindDefinitions);

}  // namespace tavrin
