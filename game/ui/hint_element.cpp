#include "game/ui/hint_element.h"

#include <cstring>

#include "console/random.h"
#include "console/time.h"
#include "game/core/globals.h"
#include "game/data/key_search.h"
#include "game/data/light_record.h"
#include "game/data/settings_object.h"
#include "game/engine/display_size.h"
#include "game/engine/file_index.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/render/gfx.h"
#include "game/render/language_font.h"
#include "game/render/render_object.h"
#include "game/scene/resource_node.h"
#include "game/scene/screen_picture.h"
#include "game/scene/text_element.h"
#include "game/ui/value_display.h"

namespace tavrin {
namespace {

constexpr title::Global<HintTable> kHintTable{0x82703068};
constexpr title::Text kHintFile{0x8202C058};

constexpr int32_t kPictureLayer = -200;
constexpr title::Double kPeriod{0x82004838};  // seconds
constexpr float kNodeScale = 0.1f;
constexpr title::Float kNodeX{0x8202BE98}, kNodeY{0x82002050};
constexpr title::Float kLightFade{0x82009060};

// Files have a point in their names, unlike the keys of texts.
bool ReadFileOrText(KeyValueFile* file, const char* key, HintTable* table) {
  PathBuffer text;
  if (!ReadValue(file, key, &text)) return false;
  if (IsModelFile(text.c_str()))
    table->model = text;
  else if (std::strchr(text.c_str(), '.'))
    table->texture = text;
  else
    table->text_key = text.c_str();
  return true;
}

constexpr KeyField<HintTable> kHintFields[] = {
    {'{', Field<&HintTable::hints>},
    {'"', ReadFileOrText},
    {'(', Field<&HintTable::text_position>},
    {'0', Field<&HintTable::text_size>},
};

// The value that shows a hint while it is on; null without hints.
RefPtr<TuningValue> FindHintValue(const HintElement* element) {
  const auto& hints = GetHintTable()->hints;
  const auto hint = static_cast<uint32_t>(+element->hint);
  return hint < hints.size() ? FindTuningValue(hints[hint].c_str()) : nullptr;
}

void ShowNextHint(HintElement* element) {
  const uint32_t count = GetHintTable()->hints.size();
  if (!count) return;
  const auto old = FindHintValue(element);
  if (old && old->value == 1.0) old->Set(0);
  element->hint = static_cast<int32_t>((static_cast<uint32_t>(+element->hint) + 1) % count);
  SetValue(FindHintValue(element), 1);
}

void DrawNode(SceneNode* node) {
  GfxTranslate(MatrixStack::kModelView, GetScreenAspect() * kNodeX, kNodeY, 1);
  GfxScaleUniform(MatrixStack::kModelView, kNodeScale);
  GfxSetEffectFlag(true);
  node->Draw();
  GfxSetEffectFlag(false);
}

void HintElementDraw(HintElement* element) {
  const HintTable& table = *GetHintTable();
  element->picture->Draw();
  const double now = TimerNowSeconds();
  if (now > element->next_time) {
    ShowNextHint(element);
    element->next_time = now + kPeriod;
  }
  element->text->SetPosition({table.text_position.x, table.text_position.y, 0});
  element->text->Draw();

  LightRecord light;
  light.attenuation = {1, kLightFade, 0, 0};
  light.Apply(0);
  if (!element->shows_model || !table.node) return;
  GfxPushMatrix(MatrixStack::kModelView);
  DrawNode(table.node.get());
  GfxPopMatrix(MatrixStack::kModelView);
}

}  // namespace

bool HintTable::ReadFields(KeyValueFile* file) { return ReadFieldsByForm(file, this, kHintFields); }

HintTable* GetHintTable() { return kHintTable; }

void LoadHintTable() {
  if (!FileExists(kHintFile)) return;
  HintTable& table = *GetHintTable();
  KeyValueFile file(kHintFile);
  table.text_position = {};
  ReadAllFields(&file, &table);
  PixelsToUnits(&table.text_position);
  table.node = table.model.empty() ? nullptr : new ResourceNode;
  if (!table.node) return;
  table.node->unit_size = true;
  table.node->SetResourceByName(table.model.c_str());
}

HintElement::HintElement() : picture(new ScreenPicture), text(new TextElement) {
  const HintTable& table = *GetHintTable();
  console::Srand(static_cast<uint32_t>(console::Time()));
  if (const uint32_t count = table.hints.size()) hint = console::Rand() % count;
  text->SetFont(LoadFontForLanguage(GetSettings()->default_font.c_str(), false).get());
  text->size = table.text_size;
  text->SetTextByKey(table.text_key.c_str());
  text->align = TextAlign::kCentre;
  text->vertical_align = TextVerticalAlign::kMiddle;
  picture->SetTextureByName(table.texture.c_str());
  picture->SetLayer(kPictureLayer);
}

HintElement::~HintElement() = default;

void HintElement::Reset() { SetValue(FindHintValue(this), 0); }

RELEASE_AT_END(ResetGlobal(kHintTable));
GUEST_ALIAS(0x821EF2F8, HintElementConstruct, guest::Construct<HintElement>);
GUEST_ALIAS(0x821EF698, HintElementDestruct, guest::Destruct<HintElement>);
GUEST_ALIAS(0x821EFBA8, HintElementDelete, guest::Delete<HintElement>);
GUEST_FUNCTION(0x821EF810, HintElementDraw);
GUEST_ALIAS(0x821EF748, HintElementReset, HintElement::Reset);
GUEST_FUNCTION(0x821EFBF8, GetHintTable);
GUEST_TABLE(HintElement, 0x8202BD10, {kDrawContent, Fn<HintElementDraw>});

}  // namespace tavrin
