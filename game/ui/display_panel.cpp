#include "game/ui/display_panel.h"

#include <algorithm>
#include <mutex>

#include "console/format.h"
#include "game/core/cubic_curve.h"
#include "game/data/key_search.h"
#include "game/data/string_table.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/frame.h"
#include "game/render/language_font.h"
#include "game/render/render_context.h"
#include "game/ui/bar_meter.h"
#include "game/ui/display_panel_list.h"
#include "game/ui/value_display.h"

namespace tavrin {
namespace {

constexpr title::Text kPathFormat{0x82024C08};
constexpr double kShown = 1;               // of the trigger; it is 0 while the panel is hidden
constexpr float kFirstStep = 0.1f;         // seconds
constexpr float kSlidesPerTransition = 2;  // it stands still in the second half

constexpr KeyField<PanelText> kTextFields[] = {
    {0x82021140, Field<&PanelText::draw_order>},
    {0x820211E0, Field<&PanelText::text_key>},
    {0x8201E84C, Field<&PanelText::font_name>},
    {0x820211CC, Field<&PanelText::text_tuning>},
    {0x82010384, Field<&PanelText::color>},
    {0x82021134, Field<&PanelText::place>},
    {0x82010528, Field<&PanelText::size>},
    {0x82010390, Field<&PanelText::width>},
    {0x820211AC, Field<&PanelText::align_x>},
    {0x820211A0, Field<&PanelText::align_y>},
    {0x82021194, Field<&PanelText::raw_number>},
    {0x82021184, Field<&PanelText::flash_time>},
    {0x820210C0, Field<&PanelText::scrolls>},
    {0x82021178, Field<&PanelText::pulses>},
    {0x82021164, Field<&PanelText::pulse_amplitude>},
    {0x82021150, Field<&PanelText::pulse_rate>},
    {0x820211B8, Field<&PanelText::visible_lines>},
};

constexpr KeyField<PanelPictures> kPictureFields[] = {
    {0x82021140, Field<&PanelPictures::draw_order>},
    {0x820106A8, Field<&PanelPictures::texture>},
    {0x82021134, Field<&PanelPictures::place>},
    {0x82021118, Field<&PanelPictures::visual_size>},
    {0x82021108, Field<&PanelPictures::visual_count>},
    {0x820210F8, Field<&PanelPictures::visual_step>},
    {0x820210E4, Field<&PanelPictures::count_tuning>},
    {0x820210CC, Field<&PanelPictures::picture_tuning>},
    {0x820210C0, Field<&PanelPictures::scrolls>},
};

constexpr KeyField<DisplayPanel> kPanelFields[] = {
    {0x82025820, Field<&DisplayPanel::context>},
    {0x820021FC, Field<&DisplayPanel::position>},
    {0x82022014, Field<&DisplayPanel::scale>},
    {0x82021124, Field<&DisplayPanel::axis_angle>},
    {'(', Field<&DisplayPanel::hidden_offset>},
    {'0', Field<&DisplayPanel::transition_time>},
    {'"', Field<&DisplayPanel::trigger_name>},
    {0x82022004, Field<&DisplayPanel::scroll_limit>},
    {0x82021FF4, Field<&DisplayPanel::scroll_end>},
    {0x82021FE0, Field<&DisplayPanel::scroll_speed>},
    {0x82021FD4, Field<&DisplayPanel::pictures>},
    {0x82021FCC, Field<&DisplayPanel::texts>},
    {0x82021FC4, Field<&DisplayPanel::meters>},
};

int32_t MakeLanguageResourcePath(Resource* resource, PathBuffer* path) {
  return console::Format(*path, kPathFormat, GetLanguageFolder(),
                         PathLastComponent(resource->name()));
}

void DisplayPanelClear(DisplayPanel* panel) {
  std::scoped_lock guard(panel->panel_lock);
  const NoFrames pause;  // after the lock of the panel
  panel->root.Reset();
  ClearMeters(&panel->meters);
  panel->pictures.clear();
  panel->texts.clear();
}

void DisplayPanelPrepare(DisplayPanel* panel) {
  PixelsToUnits(&panel->position);
  DegreesToRadians(&panel->axis_angle);
  for (PanelPictures& pictures : panel->pictures) ConvertPictures(&pictures);
  for (PanelText& text : panel->texts) {
    text.font = LoadFontForLanguage(text.font_name.c_str(), false);
    PixelsToUnits(&text.place);
  }
  for (LayoutMeter& meter : panel->meters) PrepareImage(&meter.properties);
}

// Places the panel at its position (0), where it hides (1), or further away in that direction.
void PlaceRoot(DisplayPanel* panel, float hidden) {
  if (!panel->root) return;
  Matrix matrix = TurnMatrix(panel->axis_angle);
  matrix.position() = Float3(panel->position) + Float3(panel->hidden_offset) * hidden;
  matrix.Scale(panel->scale);
  panel->root->SetLocal(matrix);
}

void DisplayPanelBuild(DisplayPanel* panel) {
  const RefPtr<SceneNode> root = new SceneNode;
  panel->root = root;
  LinkTuningValue(panel->trigger_name, &panel->trigger);
  root->visible = !panel->trigger || panel->trigger->value != 0;
  PlaceRoot(panel, root->visible ? 0 : 1);

  for (PanelPictures& pictures : panel->pictures) BuildPictures(&pictures, root.get());
  for (PanelText& text : panel->texts) BuildText(&text, text.font.get(), root.get());
  for (LayoutMeter& meter : panel->meters) {
    BuildMeter(&meter, root.get());
    // A meter that follows no value stays empty here; in a layout it stays full.
    if (!meter.value) meter.value = GetOrCreateTuningValue("");
  }
  ShowInContext(panel->context.c_str(), root.get());
}

void DisplayPanelLoad(DisplayPanel* panel) {
  std::scoped_lock guard(kDisplayPanels->lock, panel->panel_lock);
  if (!panel->named) return;
  DisplayPanelListRemove(panel);
  DisplayPanelClear(panel);
  {
    KeyValueFile file(PathForLanguage(kPathFormat, panel->name()).c_str());
    ReadAllFields(&file, panel);
  }
  DisplayPanelPrepare(panel);
  DisplayPanelBuild(panel);
  DisplayPanelListAdd(panel);
}

void DisplayPanelShowStep(DisplayPanel* panel, float progress) {
  if (panel->root) panel->root->visible = true;
  PlaceRoot(panel, EvalSmoothCurve(std::min(progress * kSlidesPerTransition, 1.0f) - 1));
}

void DisplayPanelHideStep(DisplayPanel* panel, float progress) {
  PlaceRoot(panel, EvalSmoothCurve(std::min(progress * kSlidesPerTransition, 1.0f)));
  if (panel->root && progress >= 1) panel->root->visible = false;
}

void SlidePanel(DisplayPanel* panel, double now) {
  const TuningValue* const trigger = panel->trigger.get();
  if (!trigger) return;
  const auto since = static_cast<float>(now - trigger->change_time);
  const float time = panel->transition_time;
  const float progress = since < time ? std::max(since / time, 0.0f) : 1;
  (trigger->value == 0 ? DisplayPanelHideStep : DisplayPanelShowStep)(panel, progress);
}

TextElement* TextAt(const DisplayPanel* panel, uint32_t index) {
  return index < panel->texts.size() ? panel->texts[index].element.get() : nullptr;
}

}  // namespace

bool PanelText::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kTextFields);
}
bool PanelPictures::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kPictureFields);
}
bool DisplayPanel::ReadFields(KeyValueFile* file) {
  return ReadFieldsByForm(file, this, kPanelFields);
}

DisplayPanel::~DisplayPanel() { DisplayPanelClear(this); }

void DisplayPanel::SetTextByKey(uint32_t index, const char* key) {
  if (TextElement* element = TextAt(this, index)) element->SetTextByKey(key);
}
void DisplayPanel::SetNumber(uint32_t index, int32_t number) {
  if (TextElement* element = TextAt(this, index)) element->SetNumber(number);
}

void DisplayPanel::SetShown(bool shown) { SetValue(trigger, shown ? kShown : 0); }

void DisplayPanel::SetScale(float scale) {
  this->scale = {scale, scale, scale};
  PlaceRoot(this, 0);
}

void DisplayPanel::Update() {
  std::scoped_lock guard(panel_lock);
  const double now = TimerNowSeconds();
  const float seconds = last_update == 0 ? kFirstStep : static_cast<float>(now - last_update);
  last_update = now;
  if (!IsReady()) return;

  const NoFrames pause;  // after the lock of the panel
  const ScrollStep scroll{seconds, scroll_speed, scroll_limit, scroll_end};
  UpdateMeters(meters);
  for (const PanelPictures& record : pictures) UpdatePictures(record, scroll);
  for (PanelText& text : texts) UpdateText(&text, scroll, true);
  SlidePanel(this, now);
}

GUEST_ALIAS(0x821C50E0, DisplayPanelConstruct, guest::Construct<DisplayPanel>);
GUEST_ALIAS(0x820F4538, GetOrCreateServiceType17, GetOrLoadResource<DisplayPanel>);
GUEST_ALIAS(0x82103D48, FindServiceType17, FindResource<DisplayPanel>);
GUEST_FUNCTION(0x821BF1E0, MakeLanguageResourcePath);
GUEST_ALIAS(0x821BF620, ListItemAt, DisplayPanel::SetTextByKey);
GUEST_ALIAS(0x821BF5E8, DisplayPanelSetShown, DisplayPanel::SetShown);
GUEST_ALIAS(0x821BF268, DisplayPanelSetScale, DisplayPanel::SetScale);
GUEST_ALIAS(0x821C0670, DisplayPanelUpdate, DisplayPanel::Update);
GUEST_TABLE(DisplayPanel, 0x82025688, {kGetKind, Fn<GetKindOf<DisplayPanel>>},
            {kCompleteLoad, Fn<DisplayPanelLoad>}, {kGetSourcePath, Fn<MakeLanguageResourcePath>});

}  // namespace tavrin
