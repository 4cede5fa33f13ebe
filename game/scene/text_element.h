#pragma once

#include "game/render/font.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct StringTable;

// A text in a font. It breaks at blanks into lines that fit its width, and can show a few of them
// and scroll smoothly.
struct TextElement : Extends<TextElement, SceneNode> {
  static constexpr uint32_t kCapacity = 512;
  static constexpr int32_t kLayer = 1000;  // in front of pictures

  TextElement();  // in the settings' default font
  ~TextElement();

  RefPtr<Font> font;                         // +300
  Ptr<const WideUnit> shown_text;            // +304: one of the texts below
  WideText<kCapacity> text;                  // +308
  Be<float> size = 1;                        // +1332: of a unit of the font
  Colour colour{1, 1, 1, 1};                 // +1336
  Be<TextAlign> align = TextAlign::kCentre;  // +1352
  Be<TextVerticalAlign> vertical_align = TextVerticalAlign::kMiddle;  // +1356
  BoundingBox extent = EmptyBox();                                    // +1360: in units of the font
  Be<float> wrap_width = title::Float{0x82021354};                    // +1384
  Vector<Ptr<const WideUnit>> line_starts;                            // +1388: and the text's end
  guest::CriticalSection lock;                                        // +1404: of the lines
  Be<float> scroll_line;                                              // +1432: the first line shown
  Be<int32_t> visible_lines = 100;                                    // +1436
  Be<double> scroll_start_time;                                       // +1440
  Be<float> scroll_from, scroll_to;                                   // +1448: lines
  Be<float> scroll_duration = title::Float{0x82002050};               // +1456: seconds
  Ptr<WideUnit> long_text;  // +1460: owned; what doesn't fit above

  // Null shows nothing. What doesn't fit is cut.
  void SetText(const char* text);
  void SetWideText(const WideUnit* text);
  // The text of a key in the player's language, or the key itself when there is none.
  void SetTextByKey(const char* key);
  // With the thousands marked as in the player's country.
  void SetNumber(int32_t value);
  // Its lines stay as they are: set font, size and width before the text.
  void SetFont(Font* font);

  float GetWidth() const;
  // Scrolls until this line is the first, or the last one is in sight.
  void ScrollTo(float line);
};
GUEST_SIZE(TextElement, 1464);

// The texts of the player's language.
void TextSetStringTable(RefPtr<StringTable> table);

}  // namespace tavrin
