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

constexpr KeyField<LayoutPictures> kPicturesFields[] = {
    {0x82021140, Field<&LayoutPictures::draw_order>},
    {0x820106A8, Field<&LayoutPictures::texture>},
    {0x82021134, Field<&LayoutPictures::place>},
    {0x82021124, Field<&LayoutPictures::axis_angle>},
    {0x82021118, Field<&LayoutPictures::visual_size>},
    {0x82021108, Field<&LayoutPictures::visual_count>},
    {0x820210F8, Field<&LayoutPictures::visual_step>},
    {0x820210E4, Field<&LayoutPictures::count_tuning>},
    {0x820210CC, Field<&LayoutPictures::picture_tuning>},
    {0x820210C0, Field<&LayoutPictures::scrolls>},
};

constexpr KeyField<LayoutText> kTextFields[] = {
    {0x82021140, Field<&LayoutText::draw_order>},
    {0x820211E0, Field<&LayoutText::text_key>},
    {0x8201E84C, Field<&LayoutText::font>},
    {0x820211CC, Field<&LayoutText::text_tuning>},
    {0x82010384, Field<&LayoutText::color>},
    {0x82021134, Field<&LayoutText::place>},
    {0x82021124, Field<&LayoutText::axis_angle>},
    {0x82010528, Field<&LayoutText::size>},
    {0x820211B8, Field<&LayoutText::visible_lines>},
    {0x82010390, Field<&LayoutText::width>},
    {0x820211AC, Field<&LayoutText::align_x>},
    {0x820211A0, Field<&LayoutText::align_y>},
    {0x82021194, Field<&LayoutText::raw_number>},
    {0x82021184, Field<&LayoutText::flash_time>},
    {0x820210C0, Field<&LayoutText::scrolls>},
    {0x82021178, Field<&LayoutText::pulses>},
    {0x82021164, Field<&LayoutText::pulse_amplitude>},
    {0x82021150, Field<&LayoutText::pulse_rate>},
};

constexpr KeyField<LayoutMeter> kMeterFields[] = {
    {0x82021140, Field<&LayoutMeter::draw_order>},
    {0x82021200, Field<&LayoutMeter::properties>},
    {0x820211EC, Field<&LayoutMeter::value_tuning>},
};

constexpr KeyField<LayoutCarousel> kCarouselFields[] = {
    {0x82021140, Field<&LayoutCarousel::draw_order>},
    {0x820021FC, Field<&LayoutCarousel::position>},
    {0x82010514, Field<&LayoutCarousel::item_step>},
    {0x82021228, Field<&LayoutCarousel::full_weight_range>},
    {0x8202121C, Field<&LayoutCarousel::layout_mode>},
    {0x82010500, Field<&LayoutCarousel::focus_offset>},
    {0x820104EC, Field<&LayoutCarousel::far_scale>},
    {0x820104D4, Field<&LayoutCarousel::duration>},
    {0x82010490, Field<&LayoutCarousel::effect_name>},
    {0x82021210, Field<&LayoutCarousel::items>},
};

constexpr KeyField<Layout> kLayoutFields[] = {
    {0x820021FC, Field<&Layout::position>},   {0x82022014, Field<&Layout::scale>},
    {0x82021124, Field<&Layout::axis_angle>}, {0x82022004, Field<&Layout::scroll_limit>},
    {0x82021FF4, Field<&Layout::scroll_end>}, {0x82021FE0, Field<&Layout::scroll_speed>},
    {0x82021FD4, Field<&Layout::pictures>},   {0x82021FCC, Field<&Layout::texts>},
    {0x82021FC4, Field<&Layout::meters>},     {0x82021FB8, Field<&Layout::carousels>},
};

void LayoutApplyUnitScale(Layout* layout) {
  PixelsToUnits(&layout->position);
  DegreesToRadians(&layout->axis_angle);
  for (LayoutPictures& pictures : layout->pictures) {
    ConvertPictures(&pictures);
    DegreesToRadians(&pictures.axis_angle);
  }
  for (LayoutText& text : layout->texts) {
    PixelsToUnits(&text.place);
    DegreesToRadians(&text.axis_angle);
  }
  for (LayoutMeter& meter : layout->meters) PrepareImage(&meter.properties);
  for (LayoutCarousel& carousel : layout->carousels) {
    PixelsToUnits(&carousel.position);
    PixelsToUnits(&carousel.item_step);
    PixelsToUnits(&carousel.focus_offset);
  }
}

void LoadFile(Layout* layout, const char* name, int depth);

void BuildCarousel(LayoutCarousel* record, Layout* layout, int depth) {
  const RefPtr<Carousel> carousel = new Carousel;
  record->carousel = carousel;
  carousel->SetPosition({record->position.x, record->position.y, 0});
  carousel->step = record->item_step;
  carousel->pop_out = record->focus_offset;
  carousel->slide_time = record->duration > kShortestMove ? +record->duration : kShortestMove;
  carousel->far_scale = record->far_scale;
  carousel->layout = static_cast<Carousel::Layout>(+record->layout_mode);
  carousel->window = record->full_weight_range;
  if (!record->effect_name.empty()) {
    carousel->tracks_world = true;  // the effect appears where an item is
    record->effect = FindDefinition(record->effect_name.c_str());
  }
  for (const PathBuffer& file : record->items) {
    const RefPtr<Layout> item = new Layout;
    LoadFile(item.get(), file.c_str(), depth + 1);
    carousel->items.push_back(item);
  }
  layout->children.push_back(carousel);
}

void BuildElements(Layout* layout, int depth) {
  for (LayoutPictures& pictures : layout->pictures) BuildPictures(&pictures, layout);
  for (LayoutText& text : layout->texts)
    BuildText(&text, LoadFontForLanguage(text.font.c_str(), false).get(), layout);
  for (LayoutMeter& meter : layout->meters) BuildMeter(&meter, layout);
  for (LayoutCarousel& carousel : layout->carousels) BuildCarousel(&carousel, layout, depth);
}
void LayoutBuildElements(Layout* layout) { BuildElements(layout, 0); }

void LoadFile(Layout* layout, const char* name, int depth) {
  layout->Clear();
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

  Matrix matrix = TurnMatrix(layout->axis_angle);
  matrix.position() = layout->position;
  matrix.Scale(layout->scale);
  layout->SetLocal(matrix);
}

void LayoutUpdateDisplay(Layout* layout) {
  UpdateMeters(layout->meters);
  const ScrollStep scroll{static_cast<float>(TimerGetDelta()), layout->scroll_speed,
                          layout->scroll_limit, layout->scroll_end};
  for (const LayoutPictures& pictures : layout->pictures) UpdatePictures(pictures, scroll);
  for (LayoutText& text : layout->texts) UpdateText(&text, scroll, false);
}

void LayoutSetOpacity(Layout* layout, float opacity) {
  const auto set = [opacity](auto* element) {
    if (element) element->SetOpacity(opacity);
  };
  for (const LayoutMeter& meter : layout->meters) set(meter.meter.get());
  for (const LayoutPictures& pictures : layout->pictures)
    for (const auto& visual : pictures.visuals) set(visual.get());
  for (const LayoutText& text : layout->texts) set(text.element.get());
  for (const LayoutCarousel& carousel : layout->carousels) set(carousel.carousel.get());
}

}  // namespace

bool LayoutPictures::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kPicturesFields);
}
bool LayoutText::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kTextFields);
}
bool LayoutMeter::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kMeterFields);
}
bool LayoutCarousel::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kCarouselFields);
}
bool Layout::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kLayoutFields);
}

Layout::~Layout() { ClearMeters(&meters); }

void Layout::Load(const char* name) { LoadFile(this, name, 0); }

RefPtr<Layout> LoadLayout(const char* file) {
  const RefPtr<Layout> layout = new Layout;
  if (layout) layout->Load(file);
  return layout;
}
RefPtr<Layout> CopyLayout(const RefPtr<Layout>& source) {
  const RefPtr<Layout> layout = new Layout;
  if (layout) layout->CopyFrom(source);
  return layout;
}

void Layout::CopyFrom(RefPtr<Layout> source) {
  position = source->position;
  scale = source->scale;
  axis_angle = source->axis_angle;
  scroll_speed = source->scroll_speed;
  scroll_limit = source->scroll_limit;
  scroll_end = source->scroll_end;
  ClearMeters(&meters);
  pictures = source->pictures;
  texts = source->texts;
  meters = source->meters;
  LayoutBuildElements(this);
}

void Layout::Clear() {
  ClearMeters(&meters);
  pictures.clear();
  texts.clear();
  carousels.clear();
  children.clear();
}

GUEST_ALIAS(0x821AD220, LayoutConstruct, guest::Construct<Layout>);
GUEST_ALIAS(0x821AD3B0, LayoutDestruct, guest::Destruct<Layout>);
GUEST_ALIAS(0x821AD6A8, LayoutDeletingDtor, guest::Delete<Layout>);
GUEST_ALIAS(0x821ADE70, LayoutReadFile, ReadAllFields<Layout>);
GUEST_ALIAS(0x821ADD18, LayoutReadStatement, Layout::ReadFields);
GUEST_ALIAS(0x821ADB28, LayoutReadGroupList, ReadValue<Vector<LayoutPictures>>);
GUEST_ALIAS(0x821AC5B0, LayoutReadRowList, ReadValue<Vector<LayoutText>>);
GUEST_ALIAS(0x821ACAA8, LayoutReadEntryList, ReadValue<Vector<LayoutCarousel>>);
GUEST_ALIAS(0x821A7890, LayoutReadGroupRecord, ReadValue<LayoutPictures>);
GUEST_ALIAS(0x821A79C8, LayoutReadRowRecord, ReadValue<LayoutText>);
GUEST_ALIAS(0x821A7B00, LayoutReadItemRecord, ReadValue<LayoutMeter>);
GUEST_ALIAS(0x821A7F98, LayoutReadEntryRecord, ReadValue<LayoutCarousel>);
GUEST_ALIAS(0x821A74E0, LayoutReadGroupValues, LayoutPictures::ReadFields);
GUEST_ALIAS(0x821A7638, LayoutReadRowValues, LayoutText::ReadFields);
GUEST_ALIAS(0x821A7E40, LayoutReadEntryValues, LayoutCarousel::ReadFields);
GUEST_ALIAS(0x821ADF30, LayoutLoadFile, Layout::Load);
GUEST_ALIAS(0x821AFDA8, LayoutInstantiateFrom, Layout::CopyFrom);
GUEST_ALIAS(0x821AD6F8, LayoutClear, Layout::Clear);
GUEST_FUNCTION(0x821A64D0, LayoutApplyUnitScale);
GUEST_FUNCTION(0x821AE100, LayoutBuildElements);
GUEST_FUNCTION(0x821A8C28, LayoutUpdateDisplay);
GUEST_ALIAS(0x821AA668, LayoutDrawContent, LayoutUpdateDisplay);
GUEST_ALIAS(0x821A68D0, LayoutBroadcastFloat, LayoutSetOpacity);
GUEST_ALIAS(0x821A64A8, VectorCount336, Vector<LayoutCarousel>::size);
GUEST_TABLE(Layout, 0x82021E90, {kDrawContent, Fn<LayoutUpdateDisplay>},
            {kSetOpacity, Fn<LayoutSetOpacity>});

}  // namespace tavrin
