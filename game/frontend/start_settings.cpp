#include "game/frontend/start_settings.h"

#include "console/system.h"
#include "game/data/key_value_fields.h"
#include "game/data/settings_object.h"
#include "game/data/string_table.h"
#include "game/engine/display_size.h"
#include "game/engine/file_index.h"
#include "game/engine/hot_reload.h"
#include "game/engine/preload.h"
#include "game/frontend/pixel_units.h"
#include "game/render/language_font.h"
#include "game/sound/sound_system.h"
#include "game/ui/bar_meter.h"
#include "game/ui/display_panel.h"
#include "game/ui/menu.h"

namespace tavrin {
namespace {

constexpr title::Text kFile{0x8201FDD8}, kReloadedFile{0x8201FE30}, kWatchedFile{0x8201FE48};
constexpr title::Global<console::FileTime> kLastCheck{0x826FE7A4};
constexpr title::Float kShortestOpening{0x82009060};  // seconds

void ApplyPlayerPanel(PlayerPanelSettings* panel) {
  FromPixels(panel->hand_scale, panel->name_position, panel->rank_position, panel->hand_position,
             panel->picture_position, panel->number_offset, panel->panel_offset, panel->panel_size,
             panel->light_offset, panel->light_size, panel->counter_back_offset,
             panel->counter_back_size, panel->picture_frame_offset, panel->picture_frame_size,
             panel->counter_position, panel->bonus_offset);
}

void ApplyBar(ImageSpec* bar) {
  bar->position.x = static_cast<float>(bar->position.x * kPixelX);
  FromPixels(bar->position.y, bar->width, bar->height);
}

void LoadLanguageFont(const SettingsObject& settings) {
  const PathBuffer* font = nullptr;
  switch (console::GetSystemLanguage()) {
    case console::Language::kJapanese:
      font = &settings.font_language_2;
      break;
    case console::Language::kKorean:
      font = &settings.font_language_7;
      break;
    case console::Language::kChinese:
      font = &settings.font_language_8;
      break;
    default:
      return;
  }
  LoadFontForLanguage(font->c_str(), true);
}

// Turns the values of the file into those that the game works with.
void ApplySettings() {
  SettingsObject& settings = *GetSettings();
  FromPixels(settings.bonus_text_position, settings.score_target_position, settings.label_offset,
             settings.standings_position, settings.standings_spacing,
             settings.standings_turn_offset);
  PointDown(&settings.gravity);
  Vector2& target = settings.score_target_position;
  target = {ScreenSnapToPixelRows(target.x), ScreenSnapToPixelRows(target.y)};
  ApplyPlayerPanel(&settings.match_player_panel);
  FromPixels(settings.hand_row_anchor, settings.hand_row_spacing, settings.match_end_position,
             settings.panel_slide_distance);

  ApplyBar(&settings.rise_meter);
  FromPixels(settings.rise_meter.grow_rate, settings.rise_meter.shrink_rate);
  PrepareImage(&settings.rise_meter);
  Be<float>& frame_x = settings.meter_frame_position.x;
  frame_x = static_cast<float>(frame_x * kPixelX);
  FromPixels(settings.meter_frame_position.y, settings.meter_frame_width,
             settings.meter_frame_height);

  FromPixels(settings.stats_name_pos, settings.stats_picture_pos, settings.stats_total_pos,
             settings.stats_arrow_pos, settings.stats_header_offset, settings.stats_width,
             settings.stats_value_width, settings.stats_line_height, settings.stats_position,
             settings.stats_arrow_size, settings.stats_title_pos, settings.stats_title_size);

  for (Be<float>* const time : {&settings.opening_fall_time, &settings.opening_settle_time})
    if (!(*time > kShortestOpening)) *time = kShortestOpening;
  settings.opening_time = settings.opening_fall_time + settings.opening_settle_time;

  ApplyBar(&settings.slow_motion_bar);
  PrepareImage(&settings.slow_motion_bar);
  FromPixels(settings.indicator_position, settings.indicator_spacing, settings.indicator_width,
             settings.indicator_height, settings.center_text_position,
             settings.corner_text_position, settings.goal_frame_size, settings.backdrop.cell_size);

  SoundSetEffectsVolume(settings.effects_volume);
  SoundSetMusicVolume(settings.music_volume);
  LoadLanguageFont(settings);
}

void ReadSettings(const char* path) {
  KeyValueFile file(path);
  ReadAllFields(&file, GetSettings());
  ApplySettings();
}

}  // namespace

void LoadSettingsFile() {
  if (FileExists(kFile)) ReadSettings(kFile);
}

void ReloadSettingsIfChanged() {
  if (WasWrittenSince(kWatchedFile, kLastCheck)) ReadSettings(kReloadedFile);
}

void PreloadMenus(const char* folder, bool load_now) { PreloadFolder<Menu>(folder, load_now); }
void PreloadPanels(const char* folder, bool load_now) {
  PreloadFolder<DisplayPanel>(folder, load_now);
}
void PreloadStringTables(const char* folder, bool load_now) {
  PreloadFolder<StringTable>(folder, load_now);
}

GUEST_FUNCTION(0x8219DE60, LoadSettingsFile);
GUEST_FUNCTION(0x8219DF18, ReloadSettingsIfChanged);
GUEST_FUNCTION(0x8219D738, ApplySettings);
GUEST_ALIAS(0x821106D8, PreloadMenus, PreloadFolder<Menu>);
GUEST_ALIAS(0x8210F3C0, PreloadPanels, PreloadFolder<DisplayPanel>);
GUEST_ALIAS(0x82110B48, PreloadStringTables, PreloadFolder<StringTable>);

}  // namespace tavrin
