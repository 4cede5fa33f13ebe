#include "game/core/title.h"
#include "game/render/font.h"
#include "game/render/gfx.h"
#include "game/render/mesh_part.h"
#include "game/render/render_object.h"

// Texts in a bitmap font: how much room they take, and their glyphs as draws.
namespace tavrin {
namespace {

constexpr title::Float kBlanksInTab{0x8200AB80};
constexpr title::Global<const GlyphMetrics> kNoMetrics{0x8270A3C4};  // zeros

// Another thread may be about to load it.
bool IsLoaded(const Font& font) { return font.IsReady() && font.model; }

uint32_t CharacterCount(const Font& font) {
  return font.last < font.first ? 0u : font.last - font.first + 1u;
}

// The glyphs, or null when there aren't enough for the characters.
MeshPart* GetGlyphs(const Font& font) {
  MeshPart* const part = RenderObjectGetPart(font.model.get(), 0);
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

void Include(BoundingBox* box, float x, float y) {
  const Vector3 point(x, y, 0);
  AabbIncludePoint(box, &point);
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
      const float step = i % 4 ? Advance(*font, 0) * kBlanksInTab : 0;
      MovePen(step);
      pen += step;
    } else if (character == u'\n') {
      MovePen(-pen, -font->line_height);
      pen = 0;
    }
  }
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

const GlyphMetrics* FontGetGlyphMetrics(const Font* font, uint16_t character) {
  if (!IsLoaded(*font) || font->glyph_count == 0) return kNoMetrics;
  const uint32_t glyph = GlyphOf(*font, character);
  return &font->metrics[glyph < font->glyph_count ? glyph : 0];
}

uint32_t FontBreakLines(const Font* font, const WideUnit* text, LineStarts* starts, float limit) {
  if (!IsLoaded(*font)) return 0;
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
  for (const WideUnit* place = GetGlyphs(*font) ? text : end; place != end; ++place) {
    const char16_t character = *place;
    if (character == u'\n') {
      if (!begin_line(place)) return count;
      width = 0;
      line = blank = place + 1;
      continue;
    }
    if (character == u' ' || !HasCharacter(*font, character)) {
      blank = place;
      width += Advance(*font, 0);
      continue;
    }
    if (width != 0) width += font->spacing;
    width += Advance(*font, character - font->first);
    if (width > limit && blank != line) {
      place = line = blank = blank + 1;
      if (!begin_line(line)) return count;
      width = Advance(*font, *line - font->first);
    }
  }
  begin_line(end);
  return count;
}

void FontMeasureLine(const Font* font, const WideUnit* start, const WideUnit* end,
                     BoundingBox* box) {
  if (!IsLoaded(*font)) return;
  *box = EmptyBox();
  Include(box, 0, 0);
  Include(box, 0, font->line_height);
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

void TextSetContent(const Font* font, const WideUnit* text, uint32_t, BoundingBox* box,
                    float wrap_width) {
  LineStarts starts;
  const uint32_t count = FontBreakLines(font, text, &starts, wrap_width);
  for (uint32_t i = 0; i + 1 < count; ++i) {
    BoundingBox line;
    FontMeasureLine(font, starts.lines[i], starts.lines[i + 1], &line);
    if (i == 0) {
      *box = line;
      continue;
    }
    AabbIncludePoint(box, &line.min);
    AabbIncludePoint(box, &line.max);
    Include(box, 0, box->min.y - font->line_height);
  }
}

void FontDrawGlyph(Font* font, uint16_t character, int32_t layer) {
  if (!IsLoaded(*font)) return;
  const uint32_t glyph = GlyphOf(*font, character == u'\t' ? u' ' : character);
  if (!IsUsable(*font, glyph)) return;
  const GlyphMetrics metrics = font->metrics[glyph];
  if (character == u'\t') {
    MovePen(kBlanksInTab * metrics.advance());
    return;
  }
  MeshPart* const part = RenderObjectGetPart(font->model.get(), 0);
  if (!part) return;
  MovePen(metrics.before);
  if (character != u' ') DrawGlyph(font, part, glyph, layer);
  MovePen(static_cast<float>(metrics.width + metrics.after));
}

void FontMeasureText(const Font* font, const char* text, BoundingBox* box) {
  if (!IsLoaded(*font)) return;
  *box = EmptyBox();
  Include(box, 0, font->line_height);
  if (!GetGlyphs(*font)) return;
  float width = 0;
  for (; *text; ++text) {
    const int32_t character = static_cast<signed char>(*text);
    const uint32_t glyph = (HasCharacter(*font, character) ? character : '?') - font->first;
    if (character == '\n') {
      Include(box, 0, box->min.y - font->line_height);
      width = 0;
    } else if (character == '\t') {
      width += Advance(*font, 0) * kBlanksInTab;
    } else if (IsUsable(*font, glyph)) {
      if (width != 0) width += font->spacing;
      width += Advance(*font, glyph);
    }
    Include(box, width, 0);
  }
}

void FontDrawText(Font* font, uint32_t, const char* text, float x, float y, float scale,
                  const Colour* colour, TextAlign align, TextVerticalAlign vertical_align,
                  int32_t layer) {
  if (!IsLoaded(*font) || !font->model->IsReady()) return;
  MeshPart* const part = GetGlyphs(*font);
  if (!part) return;
  BoundingBox box;
  FontMeasureText(font, text, &box);
  x += AlignmentShift(align, box.min.x * scale, box.max.x * scale);
  y += AlignmentShift(vertical_align, box.min.y * scale, box.max.y * scale);

  GfxPushMatrix(MatrixStack::kModelView);
  MovePen(x, y);
  GfxScaleUniform(MatrixStack::kModelView, scale);
  GfxReplaceColour(true, colour);
  GfxSetHalfPixel(true);
  GfxSetBlendMode(BlendMode::kAlpha);
  DrawGlyphs(font, part, text, layer);
  GfxSetBlendMode(BlendMode::kOpaque);
  GfxReplaceColour(false, colour);
  GfxSetHalfPixel(false);
  GfxPopMatrix(MatrixStack::kModelView);
}

GUEST_FUNCTION(0x82205E88, FontGetGlyphMetrics);
GUEST_FUNCTION(0x82205C40, FontBreakLines);
GUEST_FUNCTION(0x822052E0, FontMeasureLine);
GUEST_FUNCTION(0x82206210, TextSetContent);
GUEST_FUNCTION(0x82205F48, FontDrawGlyph);
GUEST_FUNCTION(0x822050A0, FontMeasureText);
GUEST_FUNCTION(0x82205800, FontDrawText);

}  // namespace tavrin
