#pragma once

#include "game/scene/game_object.h"

namespace tavrin {

struct Font;
struct TextElement;

// A text that appears somewhere, grows and fades.
struct TextPopupDefinition : Extends<TextPopupDefinition, Definition> {
  ~TextPopupDefinition();

  RefPtr<Font> font;                       // +360
  PathBuffer font_name;                    // +364
  Text<256> popup_text;                    // +624: its key
  Be<float> start_size = 1, end_size = 1;  // +880: pixels for a unit of the font
  Colour start_colour{1, 1, 1, 1};         // +888
  Colour final_colour{1, 0, 0, 1};         // +904
  Be<bool> faces_camera = true;            // +920
  Be<int32_t> horizontal_align = 2;        // +924: see TextAlign
  Be<int32_t> vertical_align;              // +928: see TextVerticalAlign

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(TextPopupDefinition, 932);

struct TextPopup : Extends<TextPopup, GameObject> {
  explicit TextPopup(TextPopupDefinition* definition);
  ~TextPopup();

  RefPtr<TextPopupDefinition> popup_definition;  // +184
  RefPtr<TextElement> text;                      // +188
  Be<float> size;                                // +192: of the picture's height
  Colour colour{0, 0, 0, 1};                     // +196
};
GUEST_SIZE(TextPopup, 216);

}  // namespace tavrin
