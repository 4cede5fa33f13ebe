// What screens do with the parts of their layouts.
#include "game/core/field.h"
#include "game/scene/game_object.h"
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

TextElement* TextAt(const Layout* layout, int32_t row) {
  const LayoutRowRecord* const record = At(layout->rows, row);
  return record ? record->element.get() : nullptr;
}
Visual* PictureAt(const Layout* layout, int32_t group) {
  const LayoutGroupRecord* const record = At(layout->groups, group);
  return record && !record->visuals.empty() ? record->visuals[0].get() : nullptr;
}

void TurnCarousel(Layout* layout, int32_t entry, void (*turn)(Carousel*)) {
  const LayoutEntryRecord* const record = At(layout->entries, entry);
  const RefPtr<Carousel> carousel = record ? record->carousel : nullptr;
  if (!carousel) return;
  const int32_t before = carousel->current;
  turn(carousel.get());
  if (carousel->current == before || !record->effect) return;
  const Float3 item = CarouselCurrentItemPosition(carousel.get());
  record->effect->Spawn(item + carousel->world.position() - carousel->local.position());
}

}  // namespace

void LayoutSetRowTextByKey(Layout* layout, int32_t row, const char* key) {
  if (TextElement* element = TextAt(layout, row)) TextElementSetTextByKey(element, key);
}
void LayoutSetRowTextWide(Layout* layout, int32_t row, const WideUnit* text) {
  if (TextElement* element = TextAt(layout, row)) TextElementSetTextWide(element, text);
}
void LayoutSetRowNumber(Layout* layout, int32_t row, int32_t number) {
  if (TextElement* element = TextAt(layout, row)) TextElementSetNumber(element, number);
}
void LayoutSetRowVisible(Layout* layout, int32_t row, bool visible) {
  if (TextElement* element = TextAt(layout, row)) element->visible = visible;
}
void LayoutSetRowPulse(Layout* layout, int32_t row, bool pulses) {
  if (LayoutRowRecord* record = At(layout->rows, row)) record->pulses = pulses;
}
void LayoutSetRowColour(Layout* layout, int32_t row, Colour colour) {
  if (TextElement* element = TextAt(layout, row))
    layout->rows[row].color = element->colour = colour;
}
Colour LayoutGetRowColour(Layout* layout, int32_t row) {
  const TextElement* const element = TextAt(layout, row);
  return element ? element->colour : Colour{1, 1, 1, 1};
}
WideUnit* LayoutGetRowTextBuffer(Layout* layout, int32_t row) {
  TextElement* const element = TextAt(layout, row);
  return element ? element->text.data() : nullptr;
}
RefPtr<TextElement> LayoutGetRowElement(Layout* layout, int32_t row) { return TextAt(layout, row); }

void LayoutSetGroupTint(Layout* layout, int32_t group, Colour colour) {
  if (Visual* visual = PictureAt(layout, group)) VisualSetColor(visual, colour);
}
void LayoutSetGroupElementVisible(Layout* layout, int32_t group, bool visible) {
  if (Visual* visual = PictureAt(layout, group)) visual->visible = visible;
}
void LayoutSetGroupTexture(Layout* layout, int32_t group, RefPtr<Texture> texture) {
  if (Visual* visual = PictureAt(layout, group)) VisualSetTexture(visual, std::move(texture));
}

RefPtr<Carousel> LayoutGetCarousel(Layout* layout, int32_t entry) {
  const LayoutEntryRecord* const record = At(layout->entries, entry);
  return record ? record->carousel : nullptr;
}
void LayoutCarouselNext(Layout* layout, int32_t entry) {
  TurnCarousel(layout, entry, CarouselNext);
}
void LayoutCarouselPrevious(Layout* layout, int32_t entry) {
  TurnCarousel(layout, entry, CarouselPrevious);
}

GUEST_FUNCTION(0x821A6C88, LayoutSetRowTextByKey);
GUEST_FUNCTION(0x821A6D20, LayoutSetRowTextWide);
GUEST_FUNCTION(0x821A6DB8, LayoutSetRowNumber);
GUEST_FUNCTION(0x821A7088, LayoutSetRowVisible);
GUEST_FUNCTION(0x821A6E50, LayoutSetRowPulse);
GUEST_FUNCTION(0x821A7288, LayoutSetRowColour);
GUEST_FUNCTION(0x821A71B8, LayoutGetRowColour);
GUEST_FUNCTION(0x821A7120, LayoutGetRowTextBuffer);
GUEST_FUNCTION(0x821AA438, LayoutGetRowElement);
GUEST_FUNCTION(0x821A6EA8, LayoutSetGroupTint);
GUEST_FUNCTION(0x821A6FA8, LayoutSetGroupElementVisible);
GUEST_FUNCTION(0x821A9D68, LayoutSetGroupTexture);
GUEST_ALIAS(0x821A9EC0, LayoutGetEntryElement, LayoutGetCarousel);
GUEST_ALIAS(0x821A9FF0, LayoutEntryCarouselNext, LayoutCarouselNext);
GUEST_ALIAS(0x821AA218, LayoutEntryCarouselPrevious, LayoutCarouselPrevious);

}  // namespace tavrin
