#include "game/data/settings_object.h"

#include "game/core/conversion.h"
#include "game/core/globals.h"
#include "game/data/key_value_fields.h"

namespace tavrin {
namespace {

constexpr title::Text kHexOpen{0x8201E61C}, kHexClose{0x8201E614}, kHexFormat{0x8201E618};
constexpr title::Text kSwappedOpen{0x8201E610}, kSwappedClose{0x8201E60C};

uint32_t ToByte(float share) { return ToWrapped<uint8_t>(static_cast<float>(255.0 * share)); }

// A colour as one number: [FF8000FF] from red to opacity, <0080FFFF> from blue to opacity, or parts
// from 0 to 1 as (opacity blue green red).
bool ReadColorValue(KeyValueFile* file, const char* key, Be<uint32_t>* color) {
  if (!FindValue(file, key)) return false;
  if (file->IsAt(kVectorOpen)) {
    Vector4 parts;
    ReadValue(file, nullptr, &parts);
    *color = ToByte(parts.w) << 24 | ToByte(parts.z) << 16 | ToByte(parts.y) << 8 | ToByte(parts.x);
    return true;
  }
  const bool swapped = file->IsAt(kSwappedOpen);
  if (!swapped && !file->IsAt(kHexOpen)) {
    file->Refuse("a colour");
    return true;
  }
  file->tokenizer.ScanUntil(swapped ? '>' : ']');
  if (file->tokenizer.length < 8) {
    file->Refuse("a colour of 8 digits");
    return true;
  }
  if (console::ScanNumber(file->tokenizer.token, kHexFormat, color) && swapped) {
    const uint32_t read = *color;
    *color = (read & 0xFF00FF) | (read >> 16 & 0xFF00) | (read << 16 & 0xFF000000);
  }
  file->Advance();
  file->Skip(swapped ? kSwappedClose : kHexClose);
  return true;
}

constexpr KeyField<PlayerPanelSettings> kPanelFields[] = {
    {0x8201E84C, Field<&PlayerPanelSettings::font_name>},
    {0x8201E83C, Field<&PlayerPanelSettings::name_size>},
    {0x8201E828, Field<&PlayerPanelSettings::name_position>},
    {0x8201E818, Field<&PlayerPanelSettings::rank_size>},
    {0x8201E804, Field<&PlayerPanelSettings::rank_position>},
    {0x8201E7F4, Field<&PlayerPanelSettings::money_size>},
    {0x8201E7E0, Field<&PlayerPanelSettings::hand_position>},
    {0x8201E7D0, Field<&PlayerPanelSettings::hand_scale>},
    {0x8201E7BC, Field<&PlayerPanelSettings::picture_position>},
    {0x8201E7A8, Field<&PlayerPanelSettings::number_offset>},
    {0x820106A8, Field<&PlayerPanelSettings::texture>},
    {0x8201E794, Field<&PlayerPanelSettings::turn_texture>},
    {0x8201E784, Field<&PlayerPanelSettings::panel_offset>},
    {0x8201E774, Field<&PlayerPanelSettings::panel_size>},
    {0x8201E764, Field<&PlayerPanelSettings::light_offset>},
    {0x8201E754, Field<&PlayerPanelSettings::light_size>},
    {0x8201E740, Field<&PlayerPanelSettings::light_texture>},
    {0x8201E728, Field<&PlayerPanelSettings::counter_back_offset>},
    {0x8201E710, Field<&PlayerPanelSettings::counter_back_size>},
    {0x8201E6F4, Field<&PlayerPanelSettings::counter_back_texture>},
    {0x8201E6DC, Field<&PlayerPanelSettings::picture_frame_offset>},
    {0x8201E6C8, Field<&PlayerPanelSettings::picture_frame_size>},
    {0x8201E6B0, Field<&PlayerPanelSettings::picture_frame_texture>},
    {0x8201E69C, Field<&PlayerPanelSettings::counter_position>},
    {0x8201E68C, Field<&PlayerPanelSettings::counter_size>},
    {0x8201E67C, Field<&PlayerPanelSettings::counter_font>},
    {0x8201E668, Field<&PlayerPanelSettings::counter_text_size>},
    {0x8201E658, Field<&PlayerPanelSettings::bonus_offset>},
    {0x8201E648, Field<&PlayerPanelSettings::bonus_size>},
    {0x8201E638, Field<&PlayerPanelSettings::fade_time>},
    {0x8201E620, Field<&PlayerPanelSettings::place_change_time>},
};

constexpr KeyField<CardModelSettings> kModelFields[] = {
    {0x8201F140, Field<&CardModelSettings::tile_model>},
    {0x8201F134, Field<&CardModelSettings::wild_face>},
    {0x8201F128, Field<&CardModelSettings::blank_face>},
    {0x8201F11C, Field<&CardModelSettings::ace_face>},
    {0x8201F110, Field<&CardModelSettings::king_face>},
    {0x8201F104, Field<&CardModelSettings::queen_face>},
    {0x8201F0F8, Field<&CardModelSettings::jack_face>},
    {0x8201F0EC, Field<&CardModelSettings::ten_face>},
    {0x8201F0E0, Field<&CardModelSettings::ace_alt>},
    {0x8201F0D0, Field<&CardModelSettings::king_alt>},
    {0x8201F0C0, Field<&CardModelSettings::queen_alt>},
    {0x8201F0B0, Field<&CardModelSettings::jack_alt>},
    {0x8201F0A4, Field<&CardModelSettings::ten_alt>},
    {0x8201F098, Field<&CardModelSettings::spare_face>},
    {0x8201F088, Field<&CardModelSettings::ace_symbol>},
    {0x8201F078, Field<&CardModelSettings::king_symbol>},
    {0x8201F068, Field<&CardModelSettings::queen_symbol>},
    {0x8201F058, Field<&CardModelSettings::jack_symbol>},
    {0x8201F048, Field<&CardModelSettings::ten_symbol>},
    {0x8201F038, Field<&CardModelSettings::wild_symbol>},
    {0x8201F02C, Field<&CardModelSettings::cursor_idle>},
    {0x8201F01C, Field<&CardModelSettings::cursor_left>},
    {0x8201F008, Field<&CardModelSettings::cursor_right>},
    {0x8201EFF4, Field<&CardModelSettings::pointer_idle>},
    {0x8201EFDC, Field<&CardModelSettings::pointer_left>},
    {0x8201EFC4, Field<&CardModelSettings::pointer_right>},
    {0x8201EFB0, Field<&CardModelSettings::cursor_scale>},
    {0x8201EF9C, Field<&CardModelSettings::cursor_speed>},
    {0x8201EF84, Field<&CardModelSettings::cursor_amplitude>},
    {0x8201EF6C, Field<&CardModelSettings::pointer_scale>},
    {0x8201EF50, Field<&CardModelSettings::pointer_speed>},
    {0x8201EF30, Field<&CardModelSettings::pointer_amplitude>},
    {0x8201EF20, Field<&CardModelSettings::frame_model>},
    {0x8201EF08, Field<&CardModelSettings::frame_offset>},
    {0x8201EEFC, Field<&CardModelSettings::suit_1>},
    {0x8201EEF0, Field<&CardModelSettings::suit_2>},
    {0x8201EEE4, Field<&CardModelSettings::suit_4>},
    {0x8201EED4, Field<&CardModelSettings::suit_3>},
    {0x8201EEC0, Field<&CardModelSettings::digit_models>},
    {0x8201EEAC, Field<&CardModelSettings::suit_offset>},
    {0x8201EE9C, Field<&CardModelSettings::face_scale>},
};

constexpr KeyField<BackdropSettings> kBackdropFields[] = {
    {0x8201E910, Field<&BackdropSettings::period>},
    {0x8201E904, Field<&BackdropSettings::speed>},
    {0x8201E8F0, Field<&BackdropSettings::start_depth>},
    {0x8201E8DC, Field<&BackdropSettings::near_depth>},
    {0x8201E8CC, Field<&BackdropSettings::spacing>},
    {0x8201E8C0, Field<&BackdropSettings::fade>},
    {0x8201E8B0, Field<&BackdropSettings::row_length>},
    {0x8201E8A0, Field<&BackdropSettings::turn_rate>},
    {0x8201E890, Field<&BackdropSettings::density>},
    {0x8201E880, Field<&BackdropSettings::distance>},
    {0x82010C8C, Field<&BackdropSettings::hold_time>},
    {0x8201E86C, Field<&BackdropSettings::cell_texture>},
    {0x8201E858, Field<&BackdropSettings::cell_size>},
};

constexpr KeyField<IntroPictures> kPicturesFields[] = {
    {0x8201E97C, Field<&IntroPictures::first_picture>},
    {0x8201E96C, Field<&IntroPictures::first_time>},
    {0x8201E95C, Field<&IntroPictures::first_scale>},
    {0x8201E948, Field<&IntroPictures::second_picture>},
    {0x8201E938, Field<&IntroPictures::second_time>},
    {0x8201E928, Field<&IntroPictures::second_scale>},
    {0x8201E91C, Field<&IntroPictures::crossfade>},
};

constexpr KeyField<FontSettings> kFontFields[] = {
    {0x8201E84C, Field<&FontSettings::font_name>},
    {0x8201E9A4, Field<&FontSettings::spacing>},
    {0x8201E990, Field<&FontSettings::space_width>},
};

constexpr KeyField<NameSubstitute> kAliasFields[] = {
    {0x8201E9C0, Field<&NameSubstitute::source_name>},
    {0x8201E9B0, Field<&NameSubstitute::target_name>},
};

constexpr KeyField<SettingsObject> kSettingsFields[] = {
    {0x8201FC0C, Field<&SettingsObject::first_screen>},
    {0x8201FBF8, Field<&SettingsObject::board_columns>},
    {0x8201FBE4, Field<&SettingsObject::board_rows>},
    {0x8201FBD4, Field<&SettingsObject::start_rows>},
    {0x8201FBC0, Field<&SettingsObject::match_rounds>},
    {0x8201FBB0, Field<&SettingsObject::cell_width>},
    {0x8201FBA0, Field<&SettingsObject::cell_height>},
    {0x8201FB8C, Field<&SettingsObject::card_scale>},
    {0x8201FB7C, Field<&SettingsObject::vanish_step>},
    {0x8201FB70, Field<&SettingsObject::slide_time>},
    {0x82010C40, Field<&SettingsObject::gravity>},
    {0x8201FB54, Field<&SettingsObject::base_rise_speed>},
    {0x8201FB3C, Field<&SettingsObject::max_rise_speed>},
    {0x8201FB24, Field<&SettingsObject::level_rise_speed>},
    {0x8201FB08, Field<&SettingsObject::bonus_text_position>},
    {0x8201FAF0, Field<&SettingsObject::bonus_text_time>},
    {0x8201FAD8, Field<&SettingsObject::score_target_position>},
    {0x8201FAC4, Field<&SettingsObject::label_text_size>},
    {0x8201FAAC, Field<&SettingsObject::label_offset>},
    {0x8201FA98, Field<&SettingsObject::label_time>},
    {0x8201FA80, Field<&SettingsObject::standings_position>},
    {0x8201FA68, Field<&SettingsObject::standings_spacing>},
    {0x8201FA4C, Field<&SettingsObject::standings_turn_offset>},
    {0x8201FA38, Field<&SettingsObject::title_font>},
    {0x8201FA24, Field<&SettingsObject::title_size>},
    {0x8201FA10, Field<&SettingsObject::default_font>},
    {0x8201F9FC, Field<&SettingsObject::default_size>},
    {0x8201F9E8, Field<&SettingsObject::small_font>},
    {0x8201F9D4, Field<&SettingsObject::font_language_2>},
    {0x8201F9C4, Field<&SettingsObject::font_language_7>},
    {0x8201F9B0, Field<&SettingsObject::font_language_8>},
    {0x8201F99C, Field<&SettingsObject::points_color, ReadColorValue>},
    {0x8201F988, Field<&SettingsObject::save_title>},
    {0x8201F96C, Field<&SettingsObject::save_description>},
    {0x8201F950, Field<&SettingsObject::match_player_panel>},
    {0x8201F93C, Field<&SettingsObject::card_models>},
    {0x8201F928, Field<&SettingsObject::card_offset>},
    {0x8201F918, Field<&SettingsObject::drop_height>},
    {0x82002950, Field<&SettingsObject::goal_timer_scale>},
    {0x8200293C, Field<&SettingsObject::goal_timer_offset>},
    {0x820028E0, Field<&SettingsObject::goal_timer_steps>},
    {0x820028D0, Field<&SettingsObject::goal_timer_kind>},
    {0x8201F908, Field<&SettingsObject::arc_height>},
    {0x8201F8F4, Field<&SettingsObject::hand_row_anchor>},
    {0x8201F8E0, Field<&SettingsObject::hand_row_spacing>},
    {0x8201F8C8, Field<&SettingsObject::hand_row_time>},
    {0x8201F8B0, Field<&SettingsObject::face_beat_period>},
    {0x8201F898, Field<&SettingsObject::face_pulse_time>},
    {0x8201F884, Field<&SettingsObject::face_pulse_size>},
    {0x8201F870, Field<&SettingsObject::intro_pictures>},
    {0x8201F860, Field<&SettingsObject::shadow_texture>},
    {0x8201F84C, Field<&SettingsObject::shadow_size>},
    {0x8201F834, Field<&SettingsObject::stage_fade_half_time>},
    {0x8201F820, Field<&SettingsObject::clear_effect>},
    {0x8201F804, Field<&SettingsObject::match_end_duration>},
    {0x8201F7F0, Field<&SettingsObject::match_end_texture>},
    {0x8201F7D8, Field<&SettingsObject::match_end_position>},
    {0x8201F7C0, Field<&SettingsObject::match_end_fade_time>},
    {0x8201F7A8, Field<&SettingsObject::ease_duration>},
    {0x8201F794, Field<&SettingsObject::intro_effect>},
    {0x8201F780, Field<&SettingsObject::game_over_effect>},
    {0x8201F768, Field<&SettingsObject::stage_clear_effect>},
    {0x8201F748, Field<&SettingsObject::preload_definitions>},
    {0x8201F72C, Field<&SettingsObject::panel_slide_distance>},
    {0x8201F714, Field<&SettingsObject::panel_slide_time>},
    {0x8201F700, Field<&SettingsObject::repeat_delay>},
    {0x8201F6E4, Field<&SettingsObject::tutorial_repeat_delay>},
    {0x8201F6D8, Field<&SettingsObject::rise_meter>},
    {0x8201F6C0, Field<&SettingsObject::meter_frame_texture>},
    {0x8201F6A8, Field<&SettingsObject::meter_frame_position>},
    {0x8201F694, Field<&SettingsObject::meter_frame_width>},
    {0x8201F680, Field<&SettingsObject::meter_frame_height>},
    {0x8201F668, Field<&SettingsObject::meter_warning_level>},
    {0x8201F650, Field<&SettingsObject::meter_warning_rate>},
    {0x8201F638, Field<&SettingsObject::stats_page_rows>},
    {0x82010400, Field<&SettingsObject::stats_font>},
    {0x8201F628, Field<&SettingsObject::stats_width>},
    {0x8201F60C, Field<&SettingsObject::stats_value_width>},
    {0x8201F5F4, Field<&SettingsObject::stats_line_height>},
    {0x820103EC, Field<&SettingsObject::stats_text_size>},
    {0x8201F5E0, Field<&SettingsObject::stats_name_pos>},
    {0x8201F5C8, Field<&SettingsObject::stats_picture_pos>},
    {0x8201F5B0, Field<&SettingsObject::stats_total_pos>},
    {0x8201F594, Field<&SettingsObject::stats_arrow_pos>},
    {0x8201F578, Field<&SettingsObject::stats_arrow_texture>},
    {0x82010438, Field<&SettingsObject::stats_header_offset>},
    {0x820103D8, Field<&SettingsObject::stats_header_size>},
    {0x82010468, Field<&SettingsObject::stats_position>},
    {0x8201F560, Field<&SettingsObject::stats_arrow_size>},
    {0x8201F548, Field<&SettingsObject::stats_back_texture>},
    {0x8201F530, Field<&SettingsObject::stats_title_texture>},
    {0x8201F514, Field<&SettingsObject::stats_title_pos>},
    {0x8201F4F8, Field<&SettingsObject::stats_title_size>},
    {0x8201F4DC, Field<&SettingsObject::stats_title_uv>},
    {0x82002734, Field<&SettingsObject::deal_start_offset>},
    {0x8201F4C0, Field<&SettingsObject::opening_fall_time>},
    {0x8201F4A4, Field<&SettingsObject::opening_settle_time>},
    {0x8201F48C, Field<&SettingsObject::time_scale_rate>},
    {0x8201F47C, Field<&SettingsObject::pulse_offset>},
    {0x8201F468, Field<&SettingsObject::slow_motion_bar>},
    {0x8201F450, Field<&SettingsObject::slow_meter_seconds>},
    {0x8201F438, Field<&SettingsObject::slow_meter_refill>},
    {0x8201F424, Field<&SettingsObject::slow_time_scale>},
    {0x8201F40C, Field<&SettingsObject::slow_motion_effect>},
    {0x8201F3F4, Field<&SettingsObject::indicator_position>},
    {0x8201F3E0, Field<&SettingsObject::indicator_spacing>},
    {0x8201F3CC, Field<&SettingsObject::indicator_width>},
    {0x8201F3B8, Field<&SettingsObject::indicator_height>},
    {0x8201F3A0, Field<&SettingsObject::danger_pulse_speed>},
    {0x8201F388, Field<&SettingsObject::danger_pulse_amount>},
    {0x8201F370, Field<&SettingsObject::danger_pulse_phase>},
    {0x8201F35C, Field<&SettingsObject::danger_height>},
    {0x8201F344, Field<&SettingsObject::danger_scale>},
    {0x8201F32C, Field<&SettingsObject::light_direction>},
    {0x8201F314, Field<&SettingsObject::light_strength>},
    {0x8201F2F4, Field<&SettingsObject::environment_texture>},
    {0x8201F2D4, Field<&SettingsObject::center_text_position>},
    {0x8201F2B8, Field<&SettingsObject::corner_text_position>},
    {0x8201F2A0, Field<&SettingsObject::goal_item_scale>},
    {0x8201F284, Field<&SettingsObject::goal_item_offset>},
    {0x8201F268, Field<&SettingsObject::goal_frame_texture>},
    {0x8201F250, Field<&SettingsObject::goal_frame_size>},
    {0x8201F23C, Field<&SettingsObject::backdrop>},
    {0x8201F22C, Field<&SettingsObject::effects_volume>},
    {0x8201F21C, Field<&SettingsObject::music_volume>},
    {0x8201F204, Field<&SettingsObject::emitter_volume>},
    {0x8201F1EC, Field<&SettingsObject::voice_volume>},
    {0x8201F1D0, Field<&SettingsObject::screen_safe_offset>},
    {0x8201F1B8, Field<&SettingsObject::overlay_color>},
    {0x8201F1A4, Field<&SettingsObject::objects_enabled>},
    {0x8201F194, Field<&SettingsObject::sound_enabled>},
    {0x8201F180, Field<&SettingsObject::keyboard_enabled>},
    {0x8201F170, Field<&SettingsObject::fonts>},
    {0x8201F15C, Field<&SettingsObject::name_aliases>},
    {0x8201F14C, Field<&SettingsObject::back_effect>},
};

}  // namespace

bool PlayerPanelSettings::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kPanelFields);
}
bool CardModelSettings::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kModelFields);
}
bool BackdropSettings::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kBackdropFields);
}
bool IntroPictures::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kPicturesFields);
}
bool FontSettings::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kFontFields);
}
bool NameSubstitute::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kAliasFields);
}
bool SettingsObject::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kSettingsFields);
}

RELEASE_AT_END(ResetGlobal(title::Global<SettingsObject>{0x826FE7B0}));
GUEST_FUNCTION(0x821974D0, GetSettings);
GUEST_ALIAS(0x8219D190, SettingsObjectInit, guest::Construct<SettingsObject>);
GUEST_ALIAS(0x8219CBF8, SettingsObjectDestroy, guest::Destruct<SettingsObject>);
GUEST_ALIAS(0x8219BAF8, ReadSettingsKeys, SettingsObject::ReadFields);
GUEST_ALIAS(0x8219D0D0, ReadSettingsFile, ReadAllFields<SettingsObject>);
GUEST_FUNCTION(0x82197C88, ReadColorValue);
GUEST_ALIAS(0x821976F8, SettingsRecord1984Init, guest::Construct<PlayerPanelSettings>);
GUEST_ALIAS(0x821980E0, ReadSettingsRecord1984Fields, PlayerPanelSettings::ReadFields);
GUEST_ALIAS(0x82198990, ReadSettingsRecord1984Block, ReadValue<PlayerPanelSettings>);
GUEST_ALIAS(0x8219AC08, SettingsRecord8144Init, guest::Construct<CardModelSettings>);
GUEST_ALIAS(0x8219A450, SettingsRecord8144Destroy, guest::Destruct<CardModelSettings>);
GUEST_ALIAS(0x8219B488, ReadSettingsRecord8144Fields, CardModelSettings::ReadFields);
GUEST_ALIAS(0x8219B9C0, ReadSettingsRecord8144Block, ReadValue<CardModelSettings>);
GUEST_ALIAS(0x82197600, SettingsRecord312Init, guest::Construct<BackdropSettings>);
GUEST_ALIAS(0x821984D8, ReadSettingsRecord312Fields, BackdropSettings::ReadFields);
GUEST_ALIAS(0x82198AC8, ReadSettingsRecord312Block, ReadValue<BackdropSettings>);
GUEST_ALIAS(0x82198750, ReadSettingsItem540Fields, IntroPictures::ReadFields);
GUEST_ALIAS(0x82198C00, ReadSettingsItem540Block, ReadValue<IntroPictures>);
GUEST_ALIAS(0x8219AE90, ReadSettingsItem540List, ReadValue<Vector<IntroPictures>>);
GUEST_ALIAS(0x82198D38, ReadSettingsItem268Block, ReadValue<FontSettings>);
GUEST_ALIAS(0x8219B098, ReadSettingsItem268List, ReadValue<Vector<FontSettings>>);
GUEST_ALIAS(0x82198EC8, ReadSettingsItem520Block, ReadValue<NameSubstitute>);
GUEST_ALIAS(0x8219B2A0, ReadSettingsItem520List, ReadValue<Vector<NameSubstitute>>);

}  // namespace tavrin
