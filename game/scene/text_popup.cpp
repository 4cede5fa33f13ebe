#include "game/scene/text_popup.h"

#include "game/core/cubic_curve.h"
#include "game/engine/display_size.h"
#include "game/engine/timer_table.h"
#include "game/render/context_names.h"
#include "game/render/language_font.h"
#include "game/scene/text_element.h"

namespace tavrin {
namespace {

constexpr KeyField<TextPopupDefinition> kFields[] = {
    {0x8202316C, Field<&TextPopupDefinition::font_name>},
    {0x82023160, Field<&TextPopupDefinition::popup_text>},
    {0x82023004, Field<&TextPopupDefinition::start_size>},
    {0x82022FF8, Field<&TextPopupDefinition::end_size>},
    {0x82023034, Field<&TextPopupDefinition::start_colour>},
    {0x82023150, Field<&TextPopupDefinition::final_colour>},
    {0x82023140, Field<&TextPopupDefinition::faces_camera>},
    {0x8202312C, Field<&TextPopupDefinition::horizontal_align>},
    {0x8202311C, Field<&TextPopupDefinition::vertical_align>},
};

void TextPopupDefinitionRefresh(TextPopupDefinition* definition) {
  definition->font = LoadFontForLanguage(definition->font_name.c_str(), false);
}

float PixelsToPart(float pixels) { return pixels / static_cast<float>(GetScreenHeight()); }

// How far it is through its life. An endless one stays as it begins.
float Progress(const TextPopup& popup) {
  const float lifetime = popup.popup_definition->lifetime;
  if (!(lifetime > 0)) return 0;
  return static_cast<float>(TimerGetTime(popup.clock) - popup.start_time) / lifetime;
}

void TextPopupUpdate(TextPopup* popup) {
  const TextPopupDefinition& definition = *popup->popup_definition;
  const float part = EvalSmoothCurve(Progress(*popup));
  popup->size =
      PixelsToPart(definition.start_size + (definition.end_size - definition.start_size) * part);
  const Float4 start = definition.start_colour, end = definition.final_colour;
  popup->colour = start + (end - start) * part;

  TextElement* const text = popup->text.get();
  text->size = +popup->size;
  text->colour = popup->colour;
  text->faces_camera = +definition.faces_camera;
  if (popup->update_count == 1u) text->visible = true;
}

}  // namespace

bool TextPopupDefinition::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<Definition>(file, this, kFields);
}

TextPopupDefinition::~TextPopupDefinition() = default;

TextPopup::TextPopup(TextPopupDefinition* from)
    : Extends(from), popup_definition(from), text(new TextElement) {
  text->SetFont(from->font.get());
  text->size = PixelsToPart(from->start_size);
  text->colour = from->start_colour;
  text->SetTextByKey(from->popup_text.c_str());
  text->faces_camera = +from->faces_camera;
  text->visible = false;
  text->align = static_cast<TextAlign>(+from->horizontal_align);
  text->vertical_align = static_cast<TextVerticalAlign>(+from->vertical_align);
  text->depth_write = false;
  if (from->unit_scale)
    AttachNode(text, kFlatContext);
  else
    for (const PathBuffer& context : from->contexts) AttachNode(text, context.c_str());
}

TextPopup::~TextPopup() = default;

GUEST_ALIAS(0x821E6760, TextPopupDefinitionConstruct, guest::Construct<TextPopupDefinition>);
GUEST_ALIAS(0x821E6A08, TextPopupDefinitionReload, LoadDefinitionFields<TextPopupDefinition>);
GUEST_ALIAS(0x821B4888, ReadTextPopupKeys, TextPopupDefinition::ReadFields);
GUEST_ALIAS(0x821B5088, ReadTextPopupFile, ReadAllFields<TextPopupDefinition>);
GUEST_ALIAS(0x821B6150, CreateTextPopupDefinition, CreateDefinition<TextPopupDefinition>);
GUEST_TABLE(TextPopupDefinition, 0, {kPostLoad, Fn<TextPopupDefinitionRefresh>},
            {kSpawn, Fn<SpawnObject<TextPopup, TextPopupDefinition>>},
            {kLoadFromFile, Fn<LoadDefinitionFields<TextPopupDefinition>>});
GUEST_TABLE(TextPopup, 0, {kOnFrame, Fn<TextPopupUpdate>});

}  // namespace tavrin
