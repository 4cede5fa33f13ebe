#include "game/ui/layout.h"

#include <algorithm>

#include "game/data/key_value_fields.h"
#include "game/data/string_table.h"
#include "game/engine/timer_table.h"
#include "game/render/language_font.h"
#include "game/scene/definition.h"
#include "game/ui/bar_meter.h"
#include "game/ui/carousel.h"
#include "game/ui/value_display.h"

namespace tavrin {
namespace {

constexpr title::Text kPathFormat{0x82022020};
constexpr int kDeepest = 8;            // layouts within layouts
constexpr float kShortestMove = 0.1f;  // seconds

constexpr KeyField<LayoutGroupRecord> kGroupFields[] = {
    {0x82021140, Field<&LayoutGroupRecord::draw_order>},
    {0x820106A8, Field<&LayoutGroupRecord::texture>},
    {0x82021134, Field<&LayoutGroupRecord::place>},
    {0x82021124, Field<&LayoutGroupRecord::axis_angle>},
    {0x82021118, Field<&LayoutGroupRecord::visual_size>},
    {0x82021108, Field<&LayoutGroupRecord::visual_count>},
    {0x820210F8, Field<&LayoutGroupRecord::visual_step>},
    {0x820210E4, Field<&LayoutGroupRecord::count_tuning>},
    {0x820210CC, Field<&LayoutGroupRecord::picture_tuning>},
    {0x820210C0, Field<&LayoutGroupRecord::scrolls>},
};

constexpr KeyField<LayoutRowRecord> kRowFields[] = {
    {0x82021140, Field<&LayoutRowRecord::draw_order>},
    {0x820211E0, Field<&LayoutRowRecord::text_key>},
    {0x8201E84C, Field<&LayoutRowRecord::font>},
    {0x820211CC, Field<&LayoutRowRecord::text_tuning>},
    {0x82010384, Field<&LayoutRowRecord::color>},
    {0x82021134, Field<&LayoutRowRecord::place>},
    {0x82021124, Field<&LayoutRowRecord::axis_angle>},
    {0x82010528, Field<&LayoutRowRecord::size>},
    {0x820211B8, Field<&LayoutRowRecord::visible_lines>},
    {0x82010390, Field<&LayoutRowRecord::width>},
    {0x820211AC, Field<&LayoutRowRecord::align_x>},
    {0x820211A0, Field<&LayoutRowRecord::align_y>},
    {0x82021194, Field<&LayoutRowRecord::raw_number>},
    {0x82021184, Field<&LayoutRowRecord::flash_time>},
    {0x820210C0, Field<&LayoutRowRecord::scrolls>},
    {0x82021178, Field<&LayoutRowRecord::pulses>},
    {0x82021164, Field<&LayoutRowRecord::pulse_amplitude>},
    {0x82021150, Field<&LayoutRowRecord::pulse_rate>},
};

constexpr KeyField<LayoutItemRecord> kItemFields[] = {
    {0x82021140, Field<&LayoutItemRecord::draw_order>},
    {0x82021200, Field<&LayoutItemRecord::properties>},
    {0x820211EC, Field<&LayoutItemRecord::value_tuning>},
};

constexpr KeyField<LayoutEntryRecord> kEntryFields[] = {
    {0x82021140, Field<&LayoutEntryRecord::draw_order>},
    {0x820021FC, Field<&LayoutEntryRecord::position>},
    {0x82010514, Field<&LayoutEntryRecord::item_step>},
    {0x82021228, Field<&LayoutEntryRecord::full_weight_range>},
    {0x8202121C, Field<&LayoutEntryRecord::layout_mode>},
    {0x82010500, Field<&LayoutEntryRecord::focus_offset>},
    {0x820104EC, Field<&LayoutEntryRecord::far_scale>},
    {0x820104D4, Field<&LayoutEntryRecord::duration>},
    {0x82010490, Field<&LayoutEntryRecord::effect_name>},
    {0x82021210, Field<&LayoutEntryRecord::items>},
};

constexpr KeyField<Layout> kLayoutFields[] = {
    {0x820021FC, Field<&Layout::position>},   {0x82022014, Field<&Layout::scale>},
    {0x82021124, Field<&Layout::axis_angle>}, {0x82022004, Field<&Layout::scroll_limit>},
    {0x82021FF4, Field<&Layout::scroll_end>}, {0x82021FE0, Field<&Layout::scroll_speed>},
    {0x82021FD4, Field<&Layout::groups>},     {0x82021FCC, Field<&Layout::rows>},
    {0x82021FC4, Field<&Layout::items>},      {0x82021FB8, Field<&Layout::entries>},
};

void LayoutApplyUnitScale(Layout* layout) {
  PixelsToUnits(&layout->position);
  DegreesToRadians(&layout->axis_angle);
  for (LayoutGroupRecord& group : layout->groups) {
    ConvertPictures(&group);
    DegreesToRadians(&group.axis_angle);
  }
  for (LayoutRowRecord& row : layout->rows) {
    PixelsToUnits(&row.place);
    DegreesToRadians(&row.axis_angle);
  }
  for (LayoutItemRecord& item : layout->items) PrepareImage(&item.properties);
  for (LayoutEntryRecord& entry : layout->entries) {
    PixelsToUnits(&entry.position);
    PixelsToUnits(&entry.item_step);
    PixelsToUnits(&entry.focus_offset);
  }
}

void LoadFile(Layout* layout, const char* name, int depth);

void BuildCarousel(LayoutEntryRecord* entry, Layout* layout, int depth) {
  const RefPtr<Carousel> carousel = new Carousel;
  entry->carousel = carousel;
  carousel->SetPosition({entry->position.x, entry->position.y, 0});
  carousel->step = entry->item_step;
  carousel->pop_out = entry->focus_offset;
  carousel->slide_time = entry->duration > kShortestMove ? +entry->duration : kShortestMove;
  carousel->far_scale = entry->far_scale;
  carousel->layout = static_cast<Carousel::Layout>(+entry->layout_mode);
  carousel->window = entry->full_weight_range;
  if (!entry->effect_name.empty()) {
    carousel->tracks_world = true;  // the effect appears where an item is
    entry->effect = DefinitionFind(entry->effect_name.c_str());
  }
  for (const PathBuffer& file : entry->items) {
    const RefPtr<Layout> item = new Layout;
    LoadFile(item.get(), file.c_str(), depth + 1);
    carousel->items.push_back(item);
  }
  layout->children.push_back(carousel);
}

void BuildElements(Layout* layout, int depth) {
  for (LayoutGroupRecord& group : layout->groups) BuildPictures(&group, layout);
  for (LayoutRowRecord& row : layout->rows)
    BuildText(&row, LoadFontForLanguage(row.font.c_str(), false).get(), layout);
  for (LayoutItemRecord& item : layout->items) BuildMeter(&item, layout);
  for (LayoutEntryRecord& entry : layout->entries) BuildCarousel(&entry, layout, depth);
}
void LayoutBuildElements(Layout* layout) { BuildElements(layout, 0); }

void LoadFile(Layout* layout, const char* name, int depth) {
  LayoutClear(layout);
  if (depth >= kDeepest) {
    guest::LogWarning("%s stays empty: too many layouts lie within one another", name);
    return;
  }
  {
    KeyValueFile file(PathForLanguage(kPathFormat, name).c_str());
    if (!file.text) guest::LogMissingFile(name);
    ReadAllFields(&file, layout);
  }
  LayoutApplyUnitScale(layout);
  BuildElements(layout, depth);

  Matrix matrix = kIdentity;
  if (layout->axis_angle.w != 0)
    MatrixRotateAxisV(&matrix, reinterpret_cast<const Vector3*>(&layout->axis_angle),
                      layout->axis_angle.w);
  matrix.position() = layout->position;
  MatrixScaleV(&matrix, &layout->scale);
  layout->SetLocal(matrix);
}

void LayoutUpdateDisplay(Layout* layout) {
  UpdateMeters(layout->items);
  const ScrollStep scroll{static_cast<float>(TimerGetDelta()), layout->scroll_speed,
                          layout->scroll_limit, layout->scroll_end};
  for (const LayoutGroupRecord& group : layout->groups) UpdatePictures(group, scroll);
  for (LayoutRowRecord& row : layout->rows) UpdateText(&row, scroll, false);
}

void LayoutBroadcastFloat(Layout* layout, float opacity) {
  const auto set = [opacity](auto* element) {
    if (element) element->SetOpacity(opacity);
  };
  for (const LayoutItemRecord& item : layout->items) set(item.meter.get());
  for (const LayoutGroupRecord& group : layout->groups)
    for (const auto& visual : group.visuals) set(visual.get());
  for (const LayoutRowRecord& row : layout->rows) set(row.element.get());
  for (const LayoutEntryRecord& entry : layout->entries) set(entry.carousel.get());
}

}  // namespace

bool LayoutGroupRecord::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kGroupFields);
}
bool LayoutRowRecord::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kRowFields);
}
bool LayoutItemRecord::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kItemFields);
}
bool LayoutEntryRecord::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kEntryFields);
}
bool Layout::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kLayoutFields);
}

Layout::~Layout() { ClearMeters(&items); }

void LayoutLoadFile(Layout* layout, const char* name) { LoadFile(layout, name, 0); }

void LayoutInstantiateFrom(Layout* layout, RefPtr<Layout> source) {
  layout->position = source->position;
  layout->scale = source->scale;
  layout->axis_angle = source->axis_angle;
  layout->scroll_speed = source->scroll_speed;
  layout->scroll_limit = source->scroll_limit;
  layout->scroll_end = source->scroll_end;
  ClearMeters(&layout->items);
  layout->groups = source->groups;
  layout->rows = source->rows;
  layout->items = source->items;
  LayoutBuildElements(layout);
}

void LayoutClear(Layout* layout) {
  ClearMeters(&layout->items);
  layout->groups.clear();
  layout->rows.clear();
  layout->entries.clear();
  layout->children.clear();
}

GUEST_ALIAS(0x821AD220, LayoutConstruct, guest::Construct<Layout>);
GUEST_ALIAS(0x821AD3B0, LayoutDestruct, guest::Destruct<Layout>);
GUEST_ALIAS(0x821AD6A8, LayoutDeletingDtor, guest::Delete<Layout>);
GUEST_ALIAS(0x821ADE70, LayoutReadFile, ReadAllFields<Layout>);
GUEST_ALIAS(0x821ADD18, LayoutReadStatement, Layout::ReadFields);
GUEST_ALIAS(0x821ADB28, LayoutReadGroupList, ReadValue<Vector<LayoutGroupRecord>>);
GUEST_ALIAS(0x821AC5B0, LayoutReadRowList, ReadValue<Vector<LayoutRowRecord>>);
GUEST_ALIAS(0x821ACAA8, LayoutReadEntryList, ReadValue<Vector<LayoutEntryRecord>>);
GUEST_ALIAS(0x821A7890, LayoutReadGroupRecord, ReadValue<LayoutGroupRecord>);
GUEST_ALIAS(0x821A79C8, LayoutReadRowRecord, ReadValue<LayoutRowRecord>);
GUEST_ALIAS(0x821A7B00, LayoutReadItemRecord, ReadValue<LayoutItemRecord>);
GUEST_ALIAS(0x821A7F98, LayoutReadEntryRecord, ReadValue<LayoutEntryRecord>);
GUEST_ALIAS(0x821A74E0, LayoutReadGroupValues, LayoutGroupRecord::ReadFields);
GUEST_ALIAS(0x821A7638, LayoutReadRowValues, LayoutRowRecord::ReadFields);
GUEST_ALIAS(0x821A7E40, LayoutReadEntryValues, LayoutEntryRecord::ReadFields);
GUEST_FUNCTION(0x821ADF30, LayoutLoadFile);
GUEST_FUNCTION(0x821AFDA8, LayoutInstantiateFrom);
GUEST_FUNCTION(0x821AD6F8, LayoutClear);
GUEST_FUNCTION(0x821A64D0, LayoutApplyUnitScale);
GUEST_FUNCTION(0x821AE100, LayoutBuildElements);
GUEST_FUNCTION(0x821A8C28, LayoutUpdateDisplay);
GUEST_ALIAS(0x821AA668, LayoutDrawContent, LayoutUpdateDisplay);
GUEST_FUNCTION(0x821A68D0, LayoutBroadcastFloat);
GUEST_ALIAS(0x821A64A8, VectorCount336, Vector<LayoutEntryRecord>::size);
GUEST_TABLE(Layout, 0x82021E90, {kDrawContent, Fn<LayoutUpdateDisplay>},
            {kSetOpacity, Fn<LayoutBroadcastFloat>});

}  // namespace tavrin
