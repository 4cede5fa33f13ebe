#pragma once

#include "game/scene/game_object.h"

namespace tavrin {

struct Font;
struct TextElement;
struct Texture;
struct TuningValue;
struct Visual;

// A band over the whole width with one text after the other, such as "3", "2", "1". Sizes are in
// pixels.
struct BannerDefinition : Extends<BannerDefinition, Definition> {
  BannerDefinition();
  ~BannerDefinition();

  PathBuffer font_name;  // +360
  RefPtr<Font> font;
  Be<float> text_size = 1;             // +624: of a unit of the font
  Be<float> band_y = 360;              // +628: above the lower edge
  Be<float> band_height = 100;         // +632
  Be<float> band_slide_time = 0.5f;    // +636: seconds to come, and to go
  Be<float> text_slide_time = 0.25f;   // +640
  Colour band_colour{1, 1, 1, 0.25f};  // +644
  Colour text_colour{1, 1, 1, 0.5f};   // +660
  PathBuffer backdrop_texture;         // +676
  RefPtr<Texture> texture;             // +936
  Vector<PathBuffer> text_keys;        // +940
  Vector<WideText<260>> texts;         // +956: by key
  PathBuffer text_tuning;              // +972
  RefPtr<TuningValue> tuning_value;    // +1232: its text is shown in place of the others

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(BannerDefinition, 1236);

struct Banner : Extends<Banner, GameObject> {
  explicit Banner(BannerDefinition* definition);
  ~Banner();

  RefPtr<BannerDefinition> banner_definition;  // +184
  RefPtr<TextElement> texts[2];                // +188: the same text, from the left and the right
  Be<float> y;                                 // +196: of the picture's height
  RefPtr<Visual> band;                         // +200
};
GUEST_SIZE(Banner, 208);

}  // namespace tavrin
