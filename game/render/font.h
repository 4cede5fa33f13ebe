#pragma once

#include "game/core/bounding_box.h"
#include "game/core/characters.h"
#include "game/engine/resource.h"

namespace tavrin {

struct Material;
struct RenderObject;

// How far a glyph moves the pen, in pixels of the font's page.
struct GlyphMetrics {
  Be<int16_t> before, width, after;

  float advance() const { return static_cast<float>(before + width + after); }
};
GUEST_SIZE(GlyphMetrics, 6);

// Where the lines of a text begin, at most 16, and where the last one ends.
struct LineStarts {
  static constexpr uint32_t kCapacity = 16;
  Ptr<const WideUnit> lines[kCapacity];
};

// Which part of a text lies at the place where it is drawn. With any other value, the first line
// starts there.
enum class TextAlign : int32_t { kLeft, kRight, kCentre };
enum class TextVerticalAlign : int32_t { kBottom, kMiddle, kTop };
// How far a text between `min` and `max` has to move for that.
float AlignmentShift(TextAlign align, float min, float max);
float AlignmentShift(TextVerticalAlign align, float min, float max);

// The letters of a bitmap font. Found by the name of its file: GetOrLoadResource<Font>(path,
// load_now). Each glyph is a section of its model, and the first one is the blank. One unit is a
// pixel of the font's page.
struct Font : Extends<Font, Resource> {
  static constexpr int32_t kKind = 8;
  static constexpr title::Float kBlanksInTab{0x8200AB80};

  ~Font();

  Be<uint32_t> unused_88[65];
  Be<uint32_t> unused_348[2], unused_356;  // the first two are kept in files
  RefPtr<RenderObject> model;              // +360: null until it is loaded
  RefPtr<Material> material;               // +364: the model's first
  Be<float> line_height;                   // +368
  Be<float> spacing;                       // +372: between two glyphs, beside their own
  Be<float> space_width = 2;               // a value of the settings that nothing reads
  Be<uint16_t> first = uint16_t{33}, last = uint16_t{126};  // +380: characters that it has
  Ptr<GlyphMetrics> metrics;                                // +384: by glyph; the font owns them
  Be<uint16_t> glyph_count;                                 // +388
  Ptr<Be<uint16_t>> map;  // +392: by character up to the last, its glyph + 1, or 0; owned

  // Set up by the loader. The font takes the map, which was made with TrackedNew.
  void SetGlyphMap(Be<uint16_t>* map);
  void AllocateMetrics(uint16_t count);
  void SetMetrics(uint16_t glyph, int16_t before, int16_t width, int16_t after);
  void SetUp(RefPtr<RenderObject> model, uint16_t first, uint16_t last);

  // A character without a glyph has those of the blank.
  const GlyphMetrics* GetMetrics(uint16_t character) const;

  // Breaks a text at blanks so that no line is longer than the limit, in font units. Returns how
  // many places there are.
  uint32_t BreakLines(const WideUnit* text, LineStarts* starts, float limit) const;
  // The box of a text with such lines. Without a font that is loaded, it stays as it is.
  void MeasureWideText(const WideUnit* text, uint32_t unused, BoundingBox* box,
                       float wrap_width) const;

  // Records one glyph in the current context and moves the model-view matrix past it.
  void DrawGlyph(uint16_t character, int32_t layer);

  // Narrow texts of one or several lines.
  void MeasureText(const char* text, BoundingBox* box) const;
  void DrawText(uint32_t unused, const char* text, float x, float y, float scale,
                const Colour& colour, TextAlign align, TextVerticalAlign vertical_align,
                int32_t layer);
};
GUEST_SIZE(Font, 396);

// Sets a font up from its file. If that fails, it stays empty and the log says why.
void LoadGlyphFont(const char* path, RefPtr<Font> font);

}  // namespace tavrin
