#include "game/board/floating_number_label.h"

#include "game/data/settings_object.h"
#include "game/engine/display_size.h"
#include "game/render/language_font.h"
#include "game/scene/text_element.h"

namespace tavrin {
namespace {

const void* FloatingNumberLabelTypeMarker(FloatingNumberLabel*) {
  return guest::ToHost(0x826A06E4);
}

}  // namespace

FloatingNumberLabel::FloatingNumberLabel() {
  const SettingsObject* const settings = GetSettings();
  element = new TextElement;
  element->size = settings->label_text_size / static_cast<float>(GetScreenHeight());
  element->SetFont(GetFontForLanguage(settings->default_font.c_str()).get());
  element->colour = UnpackColour(settings->points_color);
}

GUEST_ALIAS(0x8215DDC8, FloatingNumberLabelCtor, guest::Construct<FloatingNumberLabel>);
GUEST_ALIAS(0x8215E0A8, FloatingNumberLabelDtor, guest::Destruct<FloatingNumberLabel>);
GUEST_ALIAS(0x8215E130, FloatingNumberLabelDelete, guest::Delete<FloatingNumberLabel>);
GUEST_FUNCTION(0x8215E090, FloatingNumberLabelTypeMarker);

}  // namespace tavrin
