// What screens do with the parts of their layouts.
#include "game/scene/definition.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

template <class T>
T* At(const Vector<T>& records, int32_t index) {
  return static_cast<uint32_t>(index) < records.size() ? &records[index] : nullptr;
}

TextElement* TextAt(const Layout& layout, int32_t text) {
  const LayoutText* const record = At(layout.texts, text);
  return record ? record->element.get() : nullptr;
}
Visual* PictureAt(const Layout& layout, int32_t picture) {
  const LayoutPictures* const record = At(layout.pictures, picture);
  return record && !record->visuals.empty() ? record->visuals[0].get() : nullptr;
}

void Turn(const LayoutCarousel* record, bool (Carousel::*turn)()) {
  const RefPtr<Carousel> carousel = record ? record->carousel : nullptr;
  if (!carousel || !(carousel.get()->*turn)()) return;
  const Float3 item = carousel->CurrentItemPosition();
  PlayEffect(record->effect, item + carousel->world.position() - carousel->local.position());
}

WideUnit* LayoutGetRowTextBuffer(const Layout* layout, int32_t text) {
  TextElement* const element = TextAt(*layout, text);
  return element ? element->text.data() : nullptr;
}

}  // namespace

void Layout::SetTextByKey(int32_t text, const char* key) {
  if (TextElement* element = TextAt(*this, text)) element->SetTextByKey(key);
}
void Layout::SetWideText(int32_t text, const WideUnit* to) {
  if (TextElement* element = TextAt(*this, text)) element->SetWideText(to);
}
void Layout::SetNumber(int32_t text, int32_t number) {
  if (TextElement* element = TextAt(*this, text)) element->SetNumber(number);
}
void Layout::SetTextVisible(int32_t text, bool visible) {
  if (TextElement* element = TextAt(*this, text)) element->visible = visible;
}
void Layout::SetTextPulse(int32_t text, bool pulses) {
  if (LayoutText* record = At(texts, text)) record->pulses = pulses;
}
void Layout::SetTextColour(int32_t text, Colour colour) {
  if (TextElement* element = TextAt(*this, text)) texts[text].color = element->colour = colour;
}
Colour Layout::GetTextColour(int32_t text) const {
  const TextElement* const element = TextAt(*this, text);
  return element ? element->colour : kWhite;
}
RefPtr<TextElement> Layout::GetText(int32_t text) const { return TextAt(*this, text); }

void Layout::SetPicture(int32_t picture, RefPtr<Texture> texture) {
  if (Visual* visual = PictureAt(*this, picture)) visual->SetTexture(std::move(texture));
}
void Layout::SetPictureTint(int32_t picture, Colour colour) {
  if (Visual* visual = PictureAt(*this, picture)) visual->SetColour(colour);
}
void Layout::SetPictureVisible(int32_t picture, bool visible) {
  if (Visual* visual = PictureAt(*this, picture)) visual->visible = visible;
}

RefPtr<Carousel> Layout::GetCarousel(int32_t carousel) const {
  const LayoutCarousel* const record = At(carousels, carousel);
  return record ? record->carousel : nullptr;
}
void Layout::TurnToNext(int32_t carousel) { Turn(At(carousels, carousel), &Carousel::Next); }
void Layout::TurnToPrevious(int32_t carousel) {
  Turn(At(carousels, carousel), &Carousel::Previous);
}

GUEST_ALIAS(0x821A6C88, LayoutSetRowTextByKey, Layout::SetTextByKey);
GUEST_ALIAS(0x821A6D20, LayoutSetRowTextWide, Layout::SetWideText);
GUEST_ALIAS(0x821A6DB8, LayoutSetRowNumber, Layout::SetNumber);
GUEST_ALIAS(0x821A7088, LayoutSetRowVisible, Layout::SetTextVisible);
GUEST_ALIAS(0x821A6E50, LayoutSetRowPulse, Layout::SetTextPulse);
GUEST_ALIAS(0x821A7288, LayoutSetRowColour, Layout::SetTextColour);
GUEST_ALIAS(0x821A71B8, LayoutGetRowColour, Layout::GetTextColour);
GUEST_FUNCTION(0x821A7120, LayoutGetRowTextBuffer);
GUEST_ALIAS(0x821AA438, LayoutGetRowElement, Layout::GetText);
GUEST_ALIAS(0x821A6EA8, LayoutSetGroupTint, Layout::SetPictureTint);
GUEST_ALIAS(0x821A6FA8, LayoutSetGroupElementVisible, Layout::SetPictureVisible);
GUEST_ALIAS(0x821A9D68, LayoutSetGroupTexture, Layout::SetPicture);
GUEST_ALIAS(0x821A9EC0, LayoutGetEntryElement, Layout::GetCarousel);
GUEST_ALIAS(0x821A9FF0, LayoutEntryCarouselNext, Layout::TurnToNext);
GUEST_ALIAS(0x821AA218, LayoutEntryCarouselPrevious, Layout::TurnToPrevious);

}  // namespace tavrin
