#include "game/data/screen_looks.h"

#include "game/data/key_value_fields.h"

namespace tavrin {
namespace {

constexpr KeyField<CarouselPlace> kPlaceFields[] = {
    {0x820021FC, Field<&CarouselPlace::position>},
    {0x82010514, Field<&CarouselPlace::item_step>},
    {0x82010500, Field<&CarouselPlace::focus_offset>},
    {0x820104EC, Field<&CarouselPlace::far_scale>},
    {0x820104D4, Field<&CarouselPlace::duration>},
    {0x820104B8, Field<&CarouselPlace::slide_duration>},
};

constexpr KeyField<ShopLook> kShopFields[] = {
    {0x82010490, Field<&ShopLook::effect_name>},
    {0x82010564, Field<&ShopLook::bought_effect>},
    {0x8201054C, Field<&ShopLook::refused_effect>},
    {0x82010534, Field<&ShopLook::owned_effect>},
};

constexpr KeyField<LevelSelectLook> kLevelSelectFields[] = {
    {0x82010578, Field<&LevelSelectLook::idle_color>},
    {0x82010490, Field<&LevelSelectLook::effect_name>},
};

constexpr KeyField<PageCarouselLook> kPageCarouselFields[] = {
    {0x820107C0, Field<&PageCarouselLook::page_layouts>},
    {0x82010490, Field<&PageCarouselLook::effect_name>},
};

constexpr KeyField<OptionsLook> kOptionsFields[] = {
    {0x82010490, Field<&OptionsLook::effect_name>},
    {0x820105E4, Field<&OptionsLook::change_effect>},
    {0x820105D0, Field<&OptionsLook::highlight_color>},
};

constexpr KeyField<LeaderboardLook> kLeaderboardFields[] = {
    {0x820021FC, Field<&LeaderboardLook::position>},
    {0x82010528, Field<&LeaderboardLook::size>},
    {0x82010514, Field<&LeaderboardLook::item_step>},
    {0x82010500, Field<&LeaderboardLook::focus_offset>},
    {0x820104EC, Field<&LeaderboardLook::far_scale>},
    {0x820104D4, Field<&LeaderboardLook::duration>},
    {0x820104B8, Field<&LeaderboardLook::slide_duration>},
    {0x820104A4, Field<&LeaderboardLook::active_tint>},
    {0x82010490, Field<&LeaderboardLook::effect_name>},
};

constexpr KeyField<SaveListLook> kSaveListFields[] = {
    {0x820104B8, Field<&SaveListLook::slide_duration>},
    {0x82010490, Field<&SaveListLook::effect_name>},
    {0x820105B8, Field<&SaveListLook::delete_effect>},
    {0x820105A4, Field<&SaveListLook::open_effect>},
    {0x8201058C, Field<&SaveListLook::switch_effect>},
};

constexpr KeyField<RecordingsLook> kRecordingsFields[] = {
    {0x820104B8, Field<&RecordingsLook::slide_duration>},
    {0x82010490, Field<&RecordingsLook::effect_name>},
    {0x820105D0, Field<&RecordingsLook::highlight_color>},
};

constexpr KeyField<TableLook> kTableFields[] = {
    {0x8201047C, Field<&TableLook::rows>},         {0x82010468, Field<&TableLook::position>},
    {0x82010450, Field<&TableLook::label_offset>}, {0x82010438, Field<&TableLook::header_offset>},
    {0x82010424, Field<&TableLook::row_height>},   {0x82010410, Field<&TableLook::column_width>},
    {0x82010400, Field<&TableLook::font>},         {0x820103EC, Field<&TableLook::text_size>},
    {0x820103D8, Field<&TableLook::header_size>},  {0x820103C4, Field<&TableLook::scroll_rate>},
    {0x820103A8, Field<&TableLook::row_layout>},
};

constexpr KeyField<LobbyLook> kLobbyFields[] = {
    {0x82010674, Field<&LobbyLook::panel_distance>},
    {0x82010664, Field<&LobbyLook::panel_y>},
    {0x82010654, Field<&LobbyLook::panel_x>},
    {0x82010640, Field<&LobbyLook::table_offset>},
    {0x82010628, Field<&LobbyLook::taken_texture>},
    {0x82010610, Field<&LobbyLook::public_texture>},
    {0x820105F8, Field<&LobbyLook::private_texture>},
    {0x820105D0, Field<&LobbyLook::highlight_color>},
};

}  // namespace

bool CarouselPlace::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kPlaceFields);
}
bool ShopLook::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<CarouselPlace>(file, this, kShopFields);
}
bool LevelSelectLook::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<CarouselPlace>(file, this, kLevelSelectFields);
}
bool PageCarouselLook::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<CarouselPlace>(file, this, kPageCarouselFields);
}
bool OptionsLook::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<CarouselPlace>(file, this, kOptionsFields);
}
bool LeaderboardLook::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kLeaderboardFields);
}
bool SaveListLook::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kSaveListFields);
}
bool RecordingsLook::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kRecordingsFields);
}
bool TableLook::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kTableFields);
}
bool LobbyLook::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kLobbyFields);
}

}  // namespace tavrin
