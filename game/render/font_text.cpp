#include "game/core/title.h"
#include "game/render/font.h"
#include "game/render/gfx.h"
#include "game/render/mesh_part.h"
#include "game/render/render_object.h"

// Texts in a bitmap font: how much room they take, and their glyphs as draws.
namespace tavrin {
namespace {

constexpr title::Global<const GlyphMetrics> kNoMetrics{0x8270A3C4};  // zeros

// Another thread may be about to load it.
bool IsLoaded(const Font& font) { return font.IsReady() && font.model; }

uint32_t CharacterCount(const Font& font) {
  return font.last < font.first ? 0u : font.last - font.first + 1u;
}

// The glyphs, or null when there aren't enough for the characters.
MeshPart* GetGlyphs(const Font& font) {
  MeshPart* const part = font.model->GetPart(0);
  return part && part->sections.size() >= CharacterCount(font) ? part : nullptr;
}

// Measuring counts the glyphs in the order of the characters; drawing asks the map.
float Advance(const Font& font, uint32_t glyph) {
  return glyph < font.glyph_count ? font.metrics[glyph].advance() : 0;
}
bool HasCharacter(const Font& font, int32_t character) {
  return character >= font.first && character <= font.last;
}
// Only glyphs with measures and a section can be drawn.
bool IsUsable(const Font& font, uint32_t glyph) {
  return glyph < CharacterCount(font) && glyph < font.glyph_count;
}
uint32_t GlyphOf(const Font& font, uint16_t character) {
  const uint32_t entry = font.map && character <= font.last ? +font.map[character] : 0;
  return entry ? entry - 1 : 0;
}

void MovePen(float x, float y = 0) { GfxTranslate(MatrixStack::kModelView, x, y, 0); }

void DrawGlyph(Font* font, MeshPart* part, uint32_t glyph, int32_t layer) {
  if (const MeshSection* const section = part->sections[glyph])
    GfxSubmitToCurrent(font, part, glyph, section->effect.get(), font->material.get(), layer,
                       false);
}

// Glyph by glyph, each from where the last one ended.
void DrawGlyphs(Font* font, MeshPart* part, const char* text, int32_t layer) {
  const uint32_t question_mark = uint32_t{'?'} - font->first;
  float pen = 0;
  for (size_t i = 0; text[i]; ++i) {
    const auto character = static_cast<uint16_t>(static_cast<signed char>(text[i]));
    uint32_t glyph = GlyphOf(*font, character);
    if (!IsUsable(*font, glyph)) glyph = question_mark;
    if (IsUsable(*font, glyph)) {
      const GlyphMetrics metrics = font->metrics[glyph];
      MovePen(metrics.before);
      if (glyph != 0) DrawGlyph(font, part, glyph, layer);
      MovePen(static_cast<float>(metrics.width + metrics.after) + font->spacing);
      pen += metrics.advance() + font->spacing;
    } else if (character == u'\t') {  // from here on, the font has no question mark either
      const float step = i % 4 ? Advance(*font, 0) * Font::kBlanksInTab : 0;
      MovePen(step);
      pen += step;
    } else if (character == u'\n') {
      MovePen(-pen, -font->line_height);
      pen = 0;
    }
  }
}

void FontMeasureLine(const Font* font, const WideUnit* start, const WideUnit* end,
                     BoundingBox* box) {
  if (!IsLoaded(*font)) return;
  *box = EmptyBox();
  box->Include({0, 0, 0});
  box->Include({0, font->line_height, 0});
  while (end != start && *end == u' ') --end;
  if (!GetGlyphs(*font)) return;
  float width = box->max.x;
  for (const WideUnit* place = start; place < end; ++place) {
    const char16_t character = *place;
    if (character == u' ') {
      width += Advance(*font, 0);
    } else if (HasCharacter(*font, character)) {
      if (width != 0) width += font->spacing;
      width += Advance(*font, character - font->first);
    }
  }
  box->max.x = width;
}

}  // namespace

float AlignmentShift(TextAlign align, float min, float max) {
  switch (align) {
    case TextAlign::kLeft:
      return -min;
    case TextAlign::kRight:
      return -max;
    case TextAlign::kCentre:
      return -0.5f * (min + max);
  }
  return 0;
}
float AlignmentShift(TextVerticalAlign align, float min, float max) {
  switch (align) {
    case TextVerticalAlign::kBottom:
      return -min;
    case TextVerticalAlign::kMiddle:
      return -0.5f * (min + max);
    case TextVerticalAlign::kTop:
      return -max;
  }
  return 0;
}

const GlyphMetrics* Font::GetMetrics(uint16_t character) const {
  if (!IsLoaded(*this) || glyph_count == 0) return kNoMetrics;
  const uint32_t glyph = GlyphOf(*this, character);
  return &metrics[glyph < glyph_count ? glyph : 0];
}

uint32_t Font::BreakLines(const WideUnit* text, LineStarts* starts, float limit) const {
  if (!IsLoaded(*this)) return 0;
  uint32_t count = 0;
  const auto begin_line = [&](const WideUnit* line) {
    if (count == LineStarts::kCapacity) return false;
    starts->lines[count++] = line;
    return true;
  };
  begin_line(text);
  const WideUnit* const end = text + console::WideLength(text);
  const WideUnit* line = text;
  const WideUnit* blank = text;  // the last one of the line, or its start
  float width = 0;
  for (const WideUnit* place = GetGlyphs(*this) ? text : end; place != end; ++place) {
    const char16_t character = *place;
    if (character == u'\n') {
      if (!begin_line(place)) return count;
      width = 0;
      line = blank = place + 1;
      continue;
    }
    if (character == u' ' || !HasCharacter(*this, character)) {
      blank = place;
      width += Advance(*this, 0);
      continue;
    }
    if (width != 0) width += spacing;
    width += Advance(*this, character - first);
    if (width > limit && blank != line) {
      place = line = blank = blank + 1;
      if (!begin_line(line)) return count;
      width = Advance(*this, *line - first);
    }
  }
  begin_line(end);
  return count;
}

void Font::MeasureWideText(const WideUnit* text, uint32_t, BoundingBox* box,
                           float wrap_width) const {
  LineStarts starts;
  const uint32_t count = BreakLines(text, &starts, wrap_width);
  for (uint32_t i = 0; i + 1 < count; ++i) {
    BoundingBox line;
    FontMeasureLine(this, starts.lines[i], starts.lines[i + 1], &line);
    if (i == 0) {
      *box = line;
      continue;
    }
    box->Include(line.min);
    box->Include(line.max);
    box->Include({0, box->min.y - line_height, 0});
  }
}

void Font::DrawGlyph(uint16_t character, int32_t layer) {
  if (!IsLoaded(*this)) return;
  const uint32_t glyph = GlyphOf(*this, character == u'\t' ? u' ' : character);
  if (!IsUsable(*this, glyph)) return;
  const GlyphMetrics metrics = this->metrics[glyph];
  if (character == u'\t') {
    MovePen(kBlanksInTab * metrics.advance());
    return;
  }
  MeshPart* const part = model->GetPart(0);
  if (!part) return;
  MovePen(metrics.before);
  if (character != u' ') tavrin::DrawGlyph(this, part, glyph, layer);
  MovePen(static_cast<float>(metrics.width + metrics.after));
}

void Font::MeasureText(const char* text, BoundingBox* box) const {
  if (!IsLoaded(*this)) return;
  *box = EmptyBox();
  box->Include({0, line_height, 0});
  if (!GetGlyphs(*this)) return;
  float width = 0;
  for (; *text; ++text) {
    const int32_t character = static_cast<signed char>(*text);
    const uint32_t glyph = (HasCharacter(*this, character) ? character : '?') - first;
    if (character == '\n') {
      box->Include({0, box->min.y - line_height, 0});
      width = 0;
    } else if (character == '\t') {
      width += Advance(*this, 0) * kBlanksInTab;
    } else if (IsUsable(*this, glyph)) {
      if (width != 0) width += spacing;
      width += Advance(*this, glyph);
    }
    box->Include({width, 0, 0});
  }
}

void Font::DrawText(uint32_t, const char* text, float x, float y, float scale, const Colour& colour,
                    TextAlign align, TextVerticalAlign vertical_align, int32_t layer) {
  if (!IsLoaded(*this) || !model->IsReady()) return;
  MeshPart* const part = GetGlyphs(*this);
  if (!part) return;
  BoundingBox box;
  MeasureText(text, &box);
  x += AlignmentShift(align, box.min.x * scale, box.max.x * scale);
  y += AlignmentShift(vertical_align, box.min.y * scale, box.max.y * scale);

  GfxPushMatrix(MatrixStack::kModelView);
  MovePen(x, y);
  GfxScaleUniform(MatrixStack::kModelView, scale);
  GfxReplaceColour(colour);
  GfxSetHalfPixel(true);
  GfxSetBlendMode(BlendMode::kAlpha);
  DrawGlyphs(this, part, text, layer);
  GfxSetBlendMode(BlendMode::kOpaque);
  GfxResetColour();
  GfxSetHalfPixel(false);
  GfxPopMatrix(MatrixStack::kModelView);
}

GUEST_ALIAS(0x82205E88, FontGetGlyphMetrics, Font::GetMetrics);
GUEST_ALIAS(0x82205C40, FontBreakLines, Font::BreakLines);
GUEST_FUNCTION(0x822052E0, FontMeasureLine);
GUEST_ALIAS(0x82206210, TextSetContent, Font::MeasureWideText);
GUEST_ALIAS(0x82205F48, FontDrawGlyph, Font::DrawGlyph);
GUEST_ALIAS(0x822050A0, FontMeasureText, Font::MeasureText);
GUEST_ALIAS(0x82205800, FontDrawText, Font::DrawText);

}  // namespace tavrin
