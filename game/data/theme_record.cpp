#include "game/data/theme_record.h"

#include "game/data/key_value_fields.h"
#include "game/engine/file_index.h"

namespace tavrin {
namespace {

constexpr KeyField<PuzzleRecord> kStageFields[] = {
    {0x82002244, Field<&PuzzleRecord::stage_number>},
    {0x82002234, Field<&PuzzleRecord::board_file>},
    {0x82002220, Field<&PuzzleRecord::recording_file>},
    {0x8200220C, Field<&PuzzleRecord::stage_price>},
};

constexpr KeyField<ThemeRecord> kThemeFields[] = {
    {0x82002AD0, Field<&ThemeRecord::name_key>},
    {0x82002ABC, Field<&ThemeRecord::picture>},
    {0x82002AB0, Field<&ThemeRecord::price>},
    {0x82002AA0, Field<&ThemeRecord::unlock_index>},
    {0x82002A8C, Field<&ThemeRecord::item_list>},
    {0x82002A78, Field<&ThemeRecord::board_depth>},
    {0x82002A68, Field<&ThemeRecord::stack_limit>},
    {0x82002A58, Field<&ThemeRecord::warn_height>},
    {0x82002A44, Field<&ThemeRecord::board_position>},
    {0x82002A2C, Field<&ThemeRecord::score_position>},
    {0x82002A18, Field<&ThemeRecord::score_scale>},
    {0x82002A00, Field<&ThemeRecord::score_rotation>},
    {0x820029E8, Field<&ThemeRecord::anchor_position>},
    {0x820029D4, Field<&ThemeRecord::anchor_scale>},
    {0x820029BC, Field<&ThemeRecord::anchor_rotation>},
    {0x820029A4, Field<&ThemeRecord::points_position>},
    {0x82002994, Field<&ThemeRecord::points_size>},
    {0x82002980, Field<&ThemeRecord::goal_position>},
    {0x8200296C, Field<&ThemeRecord::goal_scale>},
    {0x82002950, Field<&ThemeRecord::goal_timer_scale>},
    {0x8200293C, Field<&ThemeRecord::goal_timer_offset>},
    {0x82002928, Field<&ThemeRecord::countdown_model>},
    {0x82002914, Field<&ThemeRecord::countdown_font>},
    {0x820028FC, Field<&ThemeRecord::countdown_scale>},
    {0x820028E0, Field<&ThemeRecord::goal_timer_steps>},
    {0x820028D0, Field<&ThemeRecord::goal_timer_kind>},
    {0x820028B4, Field<&ThemeRecord::goal_wobble_amount>},
    {0x8200289C, Field<&ThemeRecord::goal_wobble_rate>},
    {0x82002884, Field<&ThemeRecord::countdown_size>},
    {0x8200286C, Field<&ThemeRecord::countdown_position>},
    {0x82002858, Field<&ThemeRecord::goal_timer_turn>},
    {0x82002840, Field<&ThemeRecord::effect_position>},
    {0x8200282C, Field<&ThemeRecord::effect_scale>},
    {0x82002810, Field<&ThemeRecord::effect_duration>},
    {0x820027F8, Field<&ThemeRecord::effect_count>},
    {0x820027E4, Field<&ThemeRecord::effect_name>},
    {0x820027C8, Field<&ThemeRecord::effect_direction>},
    {0x820027B0, Field<&ThemeRecord::effect_speed>},
    {0x820027A0, Field<&ThemeRecord::camera_eye>},
    {0x82002788, Field<&ThemeRecord::camera_target>},
    {0x82002774, Field<&ThemeRecord::camera_up>},
    {0x82002764, Field<&ThemeRecord::eye_path>},
    {0x82002754, Field<&ThemeRecord::target_path>},
    {0x82002748, Field<&ThemeRecord::lights>},
    {0x82002734, Field<&ThemeRecord::deal_start_offset>},
    {0x8200271C, Field<&ThemeRecord::deal_duration>},
    {0x82002710, Field<&ThemeRecord::music>},
    {0x82002700, Field<&ThemeRecord::backdrop>},
    {0x820026EC, Field<&ThemeRecord::popup_positions, 0>},
    {0x820026D8, Field<&ThemeRecord::popup_positions, 1>},
    {0x820026C4, Field<&ThemeRecord::popup_positions, 2>},
    {0x820026B0, Field<&ThemeRecord::popup_positions, 3>},
    {0x82002698, Field<&ThemeRecord::popup_effects, 0>},
    {0x82002680, Field<&ThemeRecord::popup_effects, 1>},
    {0x82002668, Field<&ThemeRecord::popup_effects, 2>},
    {0x82002650, Field<&ThemeRecord::popup_effects, 3>},
};

constexpr KeyField<ContentManifest> kManifestFields[] = {
    {0x82002AF4, Field<&ContentManifest::theme_files>},
    {0x82002AE0, Field<&ContentManifest::stages>},
};

ThemeRecord* ThemeRecordCopyConstruct(void* place, const ThemeRecord* other) {
  return ::new (place) ThemeRecord(*other);
}
ThemeRecord* ThemeRecordAssign(ThemeRecord* theme, const ThemeRecord* other) {
  return &(*theme = *other);
}

}  // namespace

bool PuzzleRecord::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kStageFields);
}
bool ThemeRecord::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kThemeFields);
}
bool ContentManifest::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kManifestFields);
}

void ReadThemeRecord(PathBuffer* file, ThemeRecord* theme) {
  NormalizePathInPlace(file);
  if (!FileExists(file->c_str())) return;
  KeyValueFile text(file->c_str());
  ReadAllFields(&text, theme);
}

void LoadThemeFiles(Vector<PathBuffer>* files, Vector<ThemeRecord>* themes) {
  themes->resize(files->size());
  for (uint32_t i = 0; i < files->size(); ++i) ReadThemeRecord(&(*files)[i], &(*themes)[i]);
}

void NormalizeStagePaths(Vector<PuzzleRecord>* stages) {
  for (PuzzleRecord& stage : *stages) {
    NormalizePathInPlace(&stage.board_file);
    NormalizePathInPlace(&stage.recording_file);
  }
}

void LoadThemeRecords(ContentManifest* manifest) {
  LoadThemeFiles(&manifest->theme_files, &manifest->themes);
  NormalizeStagePaths(&manifest->stages);
}

ContentManifest::ContentManifest() = default;
ContentManifest::~ContentManifest() = default;

GUEST_ALIAS(0x820ED950, ReadNamePairFields, PuzzleRecord::ReadFields);
GUEST_ALIAS(0x820EDF50, ReadNamePairBlock, ReadValue<PuzzleRecord>);
GUEST_ALIAS(0x820F0420, ReadNamePairList, ReadValue<Vector<PuzzleRecord>>);
GUEST_ALIAS(0x820F0890, ReadConfigRecordFields, ThemeRecord::ReadFields);
GUEST_ALIAS(0x820F1E98, ThemeRecordConstruct, guest::Construct<ThemeRecord>);
GUEST_FUNCTION(0x820F15F0, ThemeRecordCopyConstruct);
GUEST_FUNCTION(0x820F22F8, ThemeRecordAssign);
GUEST_FUNCTION(0x820F3490, LoadThemeRecords);
GUEST_ALIAS(0x820F1000, ReadConfigRecordFile, ReadAllFields<ThemeRecord>);
GUEST_ALIAS(0x820F10B8, ReadContentManifestFile, ReadAllFields<ContentManifest>);

}  // namespace tavrin
