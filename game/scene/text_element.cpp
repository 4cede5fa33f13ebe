#include "game/scene/text_element.h"

#include <algorithm>
#include <mutex>

#include "console/debugger.h"
#include "console/system.h"
#include "game/core/conversion.h"
#include "game/core/cubic_curve.h"
#include "game/core/field.h"
#include "game/core/globals.h"
#include "game/core/number_text.h"
#include "game/data/settings_object.h"
#include "game/data/string_table.h"
#include "game/engine/timer_table.h"
#include "game/render/gfx.h"
#include "game/render/language_font.h"

namespace tavrin {
namespace {

constexpr title::Global<RefPtr<StringTable>> kStringTable{0x82702F78};

float TextElementCharAdvance(const TextElement* element, uint16_t character) {
  const Font* const font = element->font.get();
  if (!font || character == '\n' || character == '\r') return 0;
  if (character == '\t') return font->GetMetrics(' ')->advance() * Font::kBlanksInTab;
  return font->GetMetrics(character)->advance();
}

// Chinese texts have no blanks. A line may begin with any character but these.
bool MayBeginLine(char16_t character) {
  return std::u16string_view(u"!,-.?！，？、。").find(character) == std::u16string_view::npos;
}

void TextElementWrapLines(TextElement* element) {
  std::scoped_lock guard(element->lock);
  const WideUnit *c = element->shown_text, *line = c, *blank = c;
  float width = 0;
  element->line_starts.clear();
  element->line_starts.push_back(line);
  const auto begin_line = [&](const WideUnit* start, float first_width) {
    element->line_starts.push_back(start);
    line = blank = start;
    width = first_width;
  };
  for (; *c != u'\0'; ++c) {
    if (*c == u'\n') {
      begin_line(c + 1, 0);
      continue;
    }
    if (*c == u' ') blank = c;
    const float advance = element->size * TextElementCharAdvance(element, *c);
    width += advance;
    if (*c == u' ' || width <= element->wrap_width) continue;
    if (blank != line) {
      c = blank + 1;
      begin_line(c, advance);
    } else if (console::GetSystemLanguage() == console::Language::kChinese) {
      const WideUnit* start = c;
      while (start != line && !MayBeginLine(*--start)) {
      }
      if (start == line) continue;
      c = start;
      begin_line(c, 0);
    }
  }
  element->line_starts.push_back(c);
  element->ScrollTo(element->scroll_line);
}

void Measure(TextElement* element) {
  if (element->font)
    element->font->MeasureWideText(element->shown_text, 0, &element->extent,
                                   element->wrap_width / element->size);
}

void TextElementMeasureLine(const TextElement* element, const WideUnit* start, const WideUnit* end,
                            BoundingBox* box) {
  *box = EmptyBox();
  const Vector3 origin, top(0, element->font ? +element->font->line_height : 0, 0);
  box->Include(origin);
  box->Include(top);
  while (end > start && end[-1] == u' ') --end;
  for (; start < end; ++start) box->max.x += TextElementCharAdvance(element, *start);
}

void TextElementDrawLine(TextElement* element, const WideUnit* start, const WideUnit* end,
                         const Colour& colour) {
  BoundingBox box;
  TextElementMeasureLine(element, start, end, &box);
  GfxPushMatrix(MatrixStack::kModelView);
  GfxTranslate(MatrixStack::kModelView,
               element->size * AlignmentShift(element->align, box.min.x, box.max.x),
               element->size * AlignmentShift(element->vertical_align, box.min.y, box.max.y), 0);
  GfxScaleUniform(MatrixStack::kModelView, element->size);
  GfxReplaceColour(colour);
  GfxSetHalfPixel(true);
  GfxSetBlendMode(BlendMode::kAlpha);
  for (; start < end; ++start)
    if (element->font && *start != u'\n' && *start != u'\r')
      element->font->DrawGlyph(*start, element->layer);
  GfxSetBlendMode(BlendMode::kOpaque);
  GfxResetColour();
  GfxSetHalfPixel(false);
  GfxPopMatrix(MatrixStack::kModelView);
}

void Scroll(TextElement* element) {
  const double time = TimerNowSeconds() - element->scroll_start_time;
  const float from = element->scroll_from, to = element->scroll_to;
  element->scroll_line =
      time < element->scroll_duration
          ? from +
                (to - from) * EvalSmoothCurve(static_cast<float>(time / element->scroll_duration))
          : to;
}

void TextElementDrawContent(TextElement* element) {
  const Font* const font = element->font.get();
  if (!font) return;
  std::scoped_lock guard(element->lock);
  // The text was set before the font was loaded.
  if (element->extent.min.x > element->extent.max.x && *element->shown_text != u'\0' &&
      font->IsReady()) {
    Measure(element);
    TextElementWrapLines(element);
  }
  Scroll(element);
  const auto& starts = element->line_starts;
  if (starts.empty()) return;
  const int32_t first = ToInt(element->scroll_line), count = element->visible_lines;
  const int32_t last = std::min(first + count, static_cast<int32_t>(starts.size()) - 2);
  const float scrolled = element->scroll_line - static_cast<float>(first);
  const float line_height = font->line_height * element->size;
  GfxPushMatrix(MatrixStack::kModelView);
  GfxTranslate(MatrixStack::kModelView, 0, scrolled * line_height, 0);
  for (int32_t i = first; i <= last; ++i) {
    Colour colour = element->colour;
    if (i == first)
      colour.a *= 1 - scrolled;
    else if (i == first + count)
      colour.a *= scrolled;
    TextElementDrawLine(element, starts[i], starts[i + 1], colour);
    GfxTranslate(MatrixStack::kModelView, 0, -line_height, 0);
  }
  GfxPopMatrix(MatrixStack::kModelView);
}

void TextElementSetOpacity(TextElement* element, float opacity) { element->colour.a = opacity; }

// Shows a copy of the text, which has to fit.
void ShowOwn(TextElement* element, const WideUnit* text) {
  std::scoped_lock guard(element->lock);
  element->text = text;
  element->shown_text = element->text.c_str();
  Measure(element);
  TextElementWrapLines(element);
}

// The same for a text of any length. It is copied because the string table's texts go when the
// language changes.
void ShowLong(TextElement* element, const WideUnit* text) {
  const size_t length = WideLength(text);
  if (length < TextElement::kCapacity) return ShowOwn(element, text);
  auto* const copy = static_cast<WideUnit*>(TrackedNew((length + 1) * sizeof(WideUnit)));
  if (!copy) return ShowOwn(element, text);
  std::copy_n(text, length + 1, copy);
  std::scoped_lock guard(element->lock);
  element->shown_text = copy;
  TrackedDelete(element->long_text);
  element->long_text = copy;
  Measure(element);
  TextElementWrapLines(element);
}

}  // namespace

TextElement::TextElement()
    : font(GetFontForLanguage(GetSettings()->default_font.c_str())), shown_text(text.c_str()) {
  layer = kLayer;
}

TextElement::~TextElement() { TrackedDelete(long_text); }

void TextElement::SetText(const char* text) {
  if (text && std::strlen(text) >= kCapacity) console::BreakIntoDebugger();
  ShowOwn(this, WideText<kCapacity>(text).c_str());
}

void TextElement::SetWideText(const WideUnit* text) {
  if (text && WideLength(text) >= kCapacity) console::BreakIntoDebugger();
  ShowOwn(this, text);
}

void TextElement::SetTextByKey(const char* key) {
  const RefPtr<StringTable> table = *kStringTable;
  if (!table) return;
  if (const WideUnit* const text = table->Find(key))
    ShowLong(this, text);
  else
    SetText(key);
}

void TextElement::SetNumber(int32_t value) {
  std::scoped_lock guard(lock);
  shown_text = text.c_str();
  FormatNumberForRegionW(value, text.data());
  TextElementWrapLines(this);
}

void TextElement::SetFont(Font* font) {
  this->font = font;
  Measure(this);
}

float TextElement::GetWidth() const { return (extent.max.x - extent.min.x) * size; }

void TextElement::ScrollTo(float line) {
  std::scoped_lock guard(lock);
  scroll_start_time = TimerNowSeconds();
  scroll_from = +scroll_line;
  const int32_t past_last = static_cast<int32_t>(line_starts.size()) - visible_lines;
  scroll_to = std::max(0.0f, std::min(line, static_cast<float>(past_last)));
}

void TextSetStringTable(RefPtr<StringTable> table) { *kStringTable = std::move(table); }

GUEST_ALIAS(0x821BEE80, TextElementConstruct, guest::Construct<TextElement>);
GUEST_ALIAS(0x821BF0B0, TextElementDestruct, guest::Destruct<TextElement>);
GUEST_ALIAS(0x821BF190, TextElementDelete, guest::Delete<TextElement>);
GUEST_ALIAS(0x821BEC28, TextElementSetText, TextElement::SetText);
GUEST_ALIAS(0x821BED60, TextElementSetTextWide, TextElement::SetWideText);
GUEST_ALIAS(0x821BECD0, TextElementSetTextByKey, TextElement::SetTextByKey);
GUEST_ALIAS(0x821BEBE0, TextElementSetNumber, TextElement::SetNumber);
GUEST_ALIAS(0x821BF138, TextElementSetFont, TextElement::SetFont);
GUEST_ALIAS(0x821BE168, TextElementSetSize, SetField<&TextElement::size>);
GUEST_ALIAS(0x821BE170, TextElementSetColour, SetField<&TextElement::colour>);
GUEST_ALIAS(0x821BE198, TextElementGetColour, GetField<&TextElement::colour>);
GUEST_ALIAS(0x821BE1B8, TextElementSetAlpha, TextElementSetOpacity);
GUEST_ALIAS(0x821BE158, TextElementSetHorizontalAlign, SetField<&TextElement::align>);
GUEST_ALIAS(0x821BE160, TextElementSetVerticalAlign, SetField<&TextElement::vertical_align>);
GUEST_ALIAS(0x821BE1A0, TextElementGetWidth, TextElement::GetWidth);
GUEST_ALIAS(0x821BE1C0, TextElementGetEffectValue, GetField<&TextElement::scroll_line>);
GUEST_ALIAS(0x821BE1C8, TextElementSetVisibleLineCount, SetField<&TextElement::visible_lines>);
GUEST_ALIAS(0x821BE2B0, TextElementRestartEffect, TextElement::ScrollTo);
GUEST_FUNCTION(0x821BE1D0, TextElementCharAdvance);
GUEST_FUNCTION(0x821BE900, TextElementWrapLines);
GUEST_FUNCTION(0x821BE3B0, TextElementMeasureLine);
GUEST_FUNCTION(0x821BE498, TextElementDrawLine);
GUEST_FUNCTION(0x821BE660, TextElementDrawContent);
GUEST_FUNCTION(0x821BEDF0, TextSetStringTable);
GUEST_TABLE(TextElement, 0x82024B38, {kDrawContent, Fn<TextElementDrawContent>},
            {kSetOpacity, Fn<TextElementSetOpacity>});
RELEASE_AT_END(ResetGlobal(kStringTable));

}  // namespace tavrin
