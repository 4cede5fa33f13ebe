#include "game/data/game_config.h"

#include "console/statistics.h"
#include "game/core/globals.h"
#include "game/data/key_value_fields.h"

namespace tavrin {
namespace {

constexpr title::Global<GameConfig> kConfig{0x826F3CE8};

// A list in which an element without a number takes that of the element before it.
template <class T, auto... kTexts>
bool ReadRepeatingList(KeyValueFile* file, const char* key, Vector<T>* list) {
  if (!FindValue(file, key)) return false;
  file->Skip(kOpenBrace);
  list->clear();
  T element{};
  do {
    ((element.*kTexts = ""), ...);
    if (!ReadValue(file, MakeElementKey(list->size()).c_str(), &element)) return false;
    list->push_back(element);
  } while (!file->IsAt(kCloseBrace));
  file->Skip(kCloseBrace);
  return true;
}

bool ReadNumberedDefinitionList(KeyValueFile* file, const char* key,
                                Vector<NumberedDefinitionEntry>* list) {
  return ReadRepeatingList<NumberedDefinitionEntry, &NumberedDefinitionEntry::definition>(file, key,
                                                                                          list);
}
bool ReadPictureOfferList(KeyValueFile* file, const char* key, Vector<PictureOfferEntry>* list) {
  return ReadRepeatingList<PictureOfferEntry, &PictureOfferEntry::name_key,
                           &PictureOfferEntry::texture>(file, key, list);
}

constexpr KeyField<NumberedDefinitionEntry> kNumberedFields[] = {
    {0x82010698, Field<&NumberedDefinitionEntry::number>},
    {0x82010688, Field<&NumberedDefinitionEntry::definition>},
};

constexpr KeyField<PictureOfferEntry> kOfferFields[] = {
    {0x820106D0, Field<&PictureOfferEntry::name_key>},
    {0x820106C4, Field<&PictureOfferEntry::picture_id>},
    {0x820106B8, Field<&PictureOfferEntry::price>},
    {0x820106A8, Field<&PictureOfferEntry::texture>},
};

constexpr KeyField<GameConfig> kConfigFields[] = {
    {0x82002AF4, Field<&GameConfig::theme_files>},
    {0x820112EC, Field<&GameConfig::versus_theme_file>},
    {0x820112D0, Field<&GameConfig::tutorial_theme_file>},
    {0x820112B4, Field<&GameConfig::level_theme_file>},
    {0x8201129C, Field<&GameConfig::board_separation>},
    {0x82011288, Field<&GameConfig::versus_name_pos>},
    {0x8201126C, Field<&GameConfig::versus_picture_pos>},
    {0x82011250, Field<&GameConfig::versus_level_pos>},
    {0x82011238, Field<&GameConfig::versus_score_a_pos>},
    {0x82011220, Field<&GameConfig::versus_score_b_pos>},
    {0x82011208, Field<&GameConfig::versus_clock_pos>},
    {0x820111F0, Field<&GameConfig::versus_wins_pos>},
    {0x820111D8, Field<&GameConfig::versus_panel_scale>},
    {0x820111BC, Field<&GameConfig::versus_panel_offset>},
    {0x820111A4, Field<&GameConfig::versus_panel_texture>},
    {0x82011188, Field<&GameConfig::versus_divider_texture>},
    {0x82011174, Field<&GameConfig::meter_position>},
    {0x82011158, Field<&GameConfig::meter_size>},
    {0x8201113C, Field<&GameConfig::meter_label_position>},
    {0x82011128, Field<&GameConfig::meter_value_offset>},
    {0x82011110, Field<&GameConfig::meter_texture>},
    {0x820110F4, Field<&GameConfig::meter_frame_position>},
    {0x820110D8, Field<&GameConfig::meter_frame_size>},
    {0x820110B8, Field<&GameConfig::meter_frame_texture>},
    {0x820110A0, Field<&GameConfig::clock_position>},
    {0x82011088, Field<&GameConfig::clock_size>},
    {0x82011070, Field<&GameConfig::clock_uv_start>},
    {0x82011058, Field<&GameConfig::clock_uv_end>},
    {0x8201103C, Field<&GameConfig::clock_label_position>},
    {0x82011020, Field<&GameConfig::clock_label_size>},
    {0x82011004, Field<&GameConfig::clock_value_position>},
    {0x82010FE8, Field<&GameConfig::clock_value_size>},
    {0x82010FDC, Field<&GameConfig::left_bar>},
    {0x82010FC8, Field<&GameConfig::left_back_bar>},
    {0x82010FB4, Field<&GameConfig::left_glow_bar>},
    {0x82010FA8, Field<&GameConfig::right_bar>},
    {0x82010F94, Field<&GameConfig::right_back_bar>},
    {0x82010F80, Field<&GameConfig::right_glow_bar>},
    {0x82010F6C, Field<&GameConfig::clock_face_pos>},
    {0x82010F54, Field<&GameConfig::clock_face_size>},
    {0x82010F3C, Field<&GameConfig::clock_face_texture>},
    {0x82010F28, Field<&GameConfig::versus_stats>},
    {0x82010F0C, Field<&GameConfig::player_stats_table>},
    {0x8201047C, Field<&GameConfig::stats_rows>},
    {0x82010468, Field<&GameConfig::stats_position>},
    {0x82010EF4, Field<&GameConfig::stats_label_offset>},
    {0x82010438, Field<&GameConfig::stats_header_offset>},
    {0x82010424, Field<&GameConfig::stats_row_height>},
    {0x82010410, Field<&GameConfig::stats_column_width>},
    {0x82010400, Field<&GameConfig::stats_font>},
    {0x820103EC, Field<&GameConfig::stats_text_size>},
    {0x820103D8, Field<&GameConfig::stats_header_size>},
    {0x820103C4, Field<&GameConfig::stats_scroll_rate>},
    {0x820103A8, Field<&GameConfig::stats_row_layout>},
    {0x82010ED8, Field<&GameConfig::goal_signal_start>},
    {0x82010EBC, Field<&GameConfig::goal_signal_end>},
    {0x82010E9C, Field<&GameConfig::height_sound_a_from>},
    {0x82010E7C, Field<&GameConfig::height_sound_a_to>},
    {0x82010E60, Field<&GameConfig::height_sound_b_from>},
    {0x82010E44, Field<&GameConfig::height_sound_b_to>},
    {0x82010E24, Field<&GameConfig::top_effects_volume>},
    {0x82010E0C, Field<&GameConfig::leader_rank_pos>},
    {0x82010DF4, Field<&GameConfig::leader_name_pos>},
    {0x82010DD8, Field<&GameConfig::leader_picture_pos>},
    {0x82010DBC, Field<&GameConfig::leader_score_pos>},
    {0x82010DA4, Field<&GameConfig::leader_row_spacing>},
    {0x82010D88, Field<&GameConfig::leader_scroll_rate>},
    {0x82010D6C, Field<&GameConfig::leader_title_color>},
    {0x82010D50, Field<&GameConfig::leader_text_color>},
    {0x82010D2C, Field<&GameConfig::leader_own_row_color>},
    {0x82010D18, Field<&GameConfig::chain_effect_pos>},
    {0x82010D04, Field<&GameConfig::chain_icon_size>},
    {0x82010CF0, Field<&GameConfig::chain_icon_texture>},
    {0x82010CD4, Field<&GameConfig::level_marker_pos>},
    {0x82010CC0, Field<&GameConfig::removals_per_step>},
    {0x82010CA8, Field<&GameConfig::label_fade_time>},
    {0x82010C8C, Field<&GameConfig::hold_time>},
    {0x82010C7C, Field<&GameConfig::label_rise>},
    {0x82010C64, Field<&GameConfig::label_font>},
    {0x82010C4C, Field<&GameConfig::label_texture>},
    {0x82010C40, Field<&GameConfig::gravity>},
    {0x82010C28, Field<&GameConfig::level_gravity>},
    {0x82010C10, Field<&GameConfig::idle_seconds>},
    {0x82010BF8, Field<&GameConfig::goal_text_position>},
    {0x82010BE0, Field<&GameConfig::goal_text_size>},
    {0x82010BC4, Field<&GameConfig::goal_text_font>},
    {0x82010BAC, Field<&GameConfig::result_position>},
    {0x82010B94, Field<&GameConfig::result_size>},
    {0x82010B78, Field<&GameConfig::result_texture>},
    {0x82010B60, Field<&GameConfig::result_font>},
    {0x82010B44, Field<&GameConfig::advice_position>},
    {0x82010B2C, Field<&GameConfig::advice_font>},
    {0x82010B14, Field<&GameConfig::advice_time>},
    {0x82010B04, Field<&GameConfig::lesson_files>},
    {0x82010AE8, Field<&GameConfig::lessons_enabled>},
    {0x82010AD0, Field<&GameConfig::versus_start_score>},
    {0x82010AB8, Field<&GameConfig::leader_carousel>},
    {0x82010AA4, Field<&GameConfig::shop_carousel>},
    {0x82010A88, Field<&GameConfig::level_select_carousel>},
    {0x82010A70, Field<&GameConfig::page_carousel>},
    {0x82010A5C, Field<&GameConfig::save_list_effects>},
    {0x82010A48, Field<&GameConfig::sign_in_panel>},
    {0x82010A30, Field<&GameConfig::options_carousel>},
    {0x82010A1C, Field<&GameConfig::progress_events>},
    {0x82010A04, Field<&GameConfig::card_highlight_color>},
    {0x820109F0, Field<&GameConfig::lobby_textures>},
    {0x820109E0, Field<&GameConfig::card_labels>},
    {0x820109D0, Field<&GameConfig::round_values_a>},
    {0x820109BC, Field<&GameConfig::round_values_b>},
    {0x820109AC, Field<&GameConfig::round_values_c>},
    {0x82010998, Field<&GameConfig::play_marker_model>},
    {0x8201097C, Field<&GameConfig::versus_marker_model>},
    {0x82010964, Field<&GameConfig::marker_offset>},
    {0x8201094C, Field<&GameConfig::marker_rotation>},
    {0x82010938, Field<&GameConfig::marker_pulse>},
    {0x82010928, Field<&GameConfig::chain_effects, ReadNumberedDefinitionList>},
    {0x82010910, Field<&GameConfig::bonus_two_hands>},
    {0x820108F8, Field<&GameConfig::bonus_three_hands>},
    {0x820108E0, Field<&GameConfig::bonus_four_hands>},
    {0x820108CC, Field<&GameConfig::bonus_five_hands>},
    {0x820108B4, Field<&GameConfig::bonus_six_hands>},
    {0x820108A4, Field<&GameConfig::leader_views>},
    {0x82010890, Field<&GameConfig::picture_offers, ReadPictureOfferList>},
    {0x82002AE0, Field<&GameConfig::stages>},
    {0x8201087C, Field<&GameConfig::record_levels>},
    {0x82010860, Field<&GameConfig::prompt_pulse_rate>},
    {0x82010848, Field<&GameConfig::prompt_pulse_amount>},
    {0x82010838, Field<&GameConfig::debug_values>},
    {0x82010820, Field<&GameConfig::hand_count_font>},
    {0x82010808, Field<&GameConfig::hand_count_size>},
    {0x820107F0, Field<&GameConfig::hand_count_color>},
    {0x820107D4, Field<&GameConfig::hand_count_offset>},
};

// The leaderboards that the title begins with: their numbers, and their names in the string table.
constexpr uint32_t kLeaderViews[] = {kScoreBoard,      kLevelBoard,       kChainBoard,
                                     kAnyChainBoard,   kSlowedChainBoard, kTimedBoard,
                                     kTimedTotalBoard, kPuzzleBoard,      console::kMatchBoard};
constexpr title::Text kLeaderTitles[] = {{0x82011444}, {0x82011428}, {0x8201140C},
                                         {0x820113E8}, {0x820113C4}, {0x820113AC},
                                         {0x8201138C}, {0x8201136C}, {0x82011360}};

}  // namespace

GameConfig::GameConfig() {
  for (const uint32_t view : kLeaderViews) leader_views.push_back(view);
  for (const title::Text& title : kLeaderTitles) leader_titles.push_back(PathBuffer(title));
}

bool NumberedDefinitionEntry::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kNumberedFields);
}
bool PictureOfferEntry::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kOfferFields);
}
bool GameConfig::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kConfigFields);
}

RELEASE_AT_END(ResetGlobal(kConfig));
GUEST_FUNCTION(0x82149B68, GetGameConfig);

}  // namespace tavrin
