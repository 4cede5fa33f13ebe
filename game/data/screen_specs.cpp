#include "game/data/screen_specs.h"

#include "game/data/key_value_fields.h"

namespace tavrin {
namespace {

constexpr KeyField<PlacementGroup> kPlacementGroupFields[] = {
    {0x820021FC, Field<&PlacementGroup::position>},
    {0x82010514, Field<&PlacementGroup::item_step>},
    {0x82010500, Field<&PlacementGroup::focus_offset>},
    {0x820104EC, Field<&PlacementGroup::far_scale>},
    {0x820104D4, Field<&PlacementGroup::duration>},
    {0x820104B8, Field<&PlacementGroup::slide_duration>},
};

constexpr KeyField<AnnouncementSpec> kAnnouncementFields[] = {
    {0x82010490, Field<&AnnouncementSpec::effect_name>},
    {0x82010564, Field<&AnnouncementSpec::bought_effect>},
    {0x8201054C, Field<&AnnouncementSpec::refused_effect>},
    {0x82010534, Field<&AnnouncementSpec::owned_effect>},
};

constexpr KeyField<SceneObjectSpec> kSceneObjectFields[] = {
    {0x82010578, Field<&SceneObjectSpec::idle_color>},
    {0x82010490, Field<&SceneObjectSpec::effect_name>},
};

constexpr KeyField<SceneListSpec> kSceneListFields[] = {
    {0x820107C0, Field<&SceneListSpec::page_layouts>},
    {0x82010490, Field<&SceneListSpec::effect_name>},
};

constexpr KeyField<DualSceneSpec> kDualSceneFields[] = {
    {0x82010490, Field<&DualSceneSpec::effect_name>},
    {0x820105E4, Field<&DualSceneSpec::change_effect>},
    {0x820105D0, Field<&DualSceneSpec::highlight_color>},
};

constexpr KeyField<CarouselSpec> kCarouselFields[] = {
    {0x820021FC, Field<&CarouselSpec::position>},
    {0x82010528, Field<&CarouselSpec::size>},
    {0x82010514, Field<&CarouselSpec::item_step>},
    {0x82010500, Field<&CarouselSpec::focus_offset>},
    {0x820104EC, Field<&CarouselSpec::far_scale>},
    {0x820104D4, Field<&CarouselSpec::duration>},
    {0x820104B8, Field<&CarouselSpec::slide_duration>},
    {0x820104A4, Field<&CarouselSpec::active_tint>},
    {0x82010490, Field<&CarouselSpec::effect_name>},
};

constexpr KeyField<DefinitionSetSpec> kDefinitionSetFields[] = {
    {0x820104B8, Field<&DefinitionSetSpec::slide_duration>},
    {0x82010490, Field<&DefinitionSetSpec::effect_name>},
    {0x820105B8, Field<&DefinitionSetSpec::delete_effect>},
    {0x820105A4, Field<&DefinitionSetSpec::open_effect>},
    {0x8201058C, Field<&DefinitionSetSpec::switch_effect>},
};

constexpr KeyField<NameColourSpec> kNameColourFields[] = {
    {0x820104B8, Field<&NameColourSpec::slide_duration>},
    {0x82010490, Field<&NameColourSpec::effect_name>},
    {0x820105D0, Field<&NameColourSpec::highlight_color>},
};

constexpr KeyField<TextListSpec> kTextListFields[] = {
    {0x8201047C, Field<&TextListSpec::rows>},
    {0x82010468, Field<&TextListSpec::position>},
    {0x82010450, Field<&TextListSpec::label_offset>},
    {0x82010438, Field<&TextListSpec::header_offset>},
    {0x82010424, Field<&TextListSpec::row_height>},
    {0x82010410, Field<&TextListSpec::column_width>},
    {0x82010400, Field<&TextListSpec::font>},
    {0x820103EC, Field<&TextListSpec::text_size>},
    {0x820103D8, Field<&TextListSpec::header_size>},
    {0x820103C4, Field<&TextListSpec::scroll_rate>},
    {0x820103A8, Field<&TextListSpec::row_layout>},
};

constexpr KeyField<TextureTrioSpec> kTextureTrioFields[] = {
    {0x82010674, Field<&TextureTrioSpec::panel_distance>},
    {0x82010664, Field<&TextureTrioSpec::panel_y>},
    {0x82010654, Field<&TextureTrioSpec::panel_x>},
    {0x82010640, Field<&TextureTrioSpec::table_offset>},
    {0x82010628, Field<&TextureTrioSpec::taken_texture>},
    {0x82010610, Field<&TextureTrioSpec::public_texture>},
    {0x820105F8, Field<&TextureTrioSpec::private_texture>},
    {0x820105D0, Field<&TextureTrioSpec::highlight_color>},
};

}  // namespace

bool PlacementGroup::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kPlacementGroupFields);
}
bool AnnouncementSpec::ReadFields(KeyValueFile* file) {
  const bool any = PlacementGroup::ReadFields(file);
  return tavrin::ReadFields(file, this, kAnnouncementFields) || any;
}
bool SceneObjectSpec::ReadFields(KeyValueFile* file) {
  const bool any = PlacementGroup::ReadFields(file);
  return tavrin::ReadFields(file, this, kSceneObjectFields) || any;
}
bool SceneListSpec::ReadFields(KeyValueFile* file) {
  const bool any = PlacementGroup::ReadFields(file);
  return tavrin::ReadFields(file, this, kSceneListFields) || any;
}
bool DualSceneSpec::ReadFields(KeyValueFile* file) {
  const bool any = PlacementGroup::ReadFields(file);
  return tavrin::ReadFields(file, this, kDualSceneFields) || any;
}
bool CarouselSpec::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kCarouselFields);
}
bool DefinitionSetSpec::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kDefinitionSetFields);
}
bool NameColourSpec::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kNameColourFields);
}
bool TextListSpec::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kTextListFields);
}
bool TextureTrioSpec::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kTextureTrioFields);
}

}  // namespace tavrin
