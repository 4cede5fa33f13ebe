#pragma once

#include "game/data/image_spec.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct BarMeter;
struct Carousel;
struct Definition;
struct KeyValueFile;
struct TextElement;
struct Texture;
struct TuningValue;
struct Visual;

// What a layout file describes. Positions and sizes are pixels there and screen heights here,
// angles degrees there and radians here. Each record also holds what was made of it.

// Equal pictures in a row.
struct LayoutPictures {
  Be<int32_t> draw_order;             // +0: low ones are drawn first
  PathBuffer texture;                 // +4
  Vector2 place;                      // +264: lower left corner of the first
  Vector4 axis_angle{0, 0, 1, 0};     // +272
  Vector2 visual_size;                // +288
  Be<uint32_t> visual_count = 1u;     // +296
  Vector2 visual_step;                // +300: from one to the next
  PathBuffer count_tuning;            // +308: tuning value that says how many are shown
  RefPtr<TuningValue> count_value;    // +568
  Be<bool> scrolls;                   // +572
  PathBuffer picture_tuning;          // +573: tuning value whose picture they show
  RefPtr<TuningValue> picture_value;  // +836
  Vector<RefPtr<Visual>> visuals;     // +840

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(LayoutPictures, 856);

// A text, fixed or that of a tuning value.
struct LayoutText {
  Be<int32_t> draw_order = 2;                  // +0
  PathBuffer text_key;                         // +4: in the string table
  PathBuffer font;                             // +264
  PathBuffer text_tuning;                      // +524: tuning value to show
  Colour color{1, 1, 1, 1};                    // +784
  Vector2 place;                               // +800
  Vector4 axis_angle{0, 0, 1, 0};              // +808
  Be<float> size = title::Float{0x82021350};   // +824: screen heights per font pixel
  Be<float> width = title::Float{0x82021354};  // +828: of the longest line
  Be<uint32_t> visible_lines = 1000u;          // +832
  Be<int32_t> align_x, align_y;                // +836: a TextAlign and a TextVerticalAlign
  RefPtr<TextElement> element;                 // +844
  RefPtr<TuningValue> value;                   // +848
  Be<bool> raw_number;                         // +852: without separators, and no text for 0
  Be<float> flash_time;                        // +856: seconds after a number has changed
  Be<bool> scrolls, pulses;                    // +860
  Be<float> pulse_amplitude = title::Float{0x82008B30};  // +864: as a share of the size
  Be<float> pulse_rate = 3;                              // +868: a second
  Be<double> shown_change = -1;                          // +872: the value's change time then

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(LayoutText, 880);

// A bar that follows a tuning value. Panels have these, too.
struct LayoutMeter {
  Be<int32_t> draw_order = 1;  // +0
  ImageSpec properties;       // +4: the bar looks here, so the record stays in place while it lives
  PathBuffer value_tuning;    // +340
  RefPtr<BarMeter> meter;     // +600
  RefPtr<TuningValue> value;  // +604

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(LayoutMeter, 608);

// A carousel whose items are layouts of their own files.
struct LayoutCarousel {
  Be<int32_t> draw_order = 1;                         // +0: not used
  Vector2 position;                                   // +4
  Vector3 item_step{0, title::Float{0x82010278}, 0};  // +12
  Be<float> full_weight_range = -1;                   // +24
  Be<int32_t> layout_mode;                            // +28
  Vector3 focus_offset;                               // +32
  Be<float> far_scale = title::Float{0x82009738};     // +44
  Be<float> duration = 0.5f;                          // +48: of a move, in seconds
  Vector<PathBuffer> items;                           // +52
  PathBuffer effect_name;                             // +68: where an item comes to the front
  RefPtr<Definition> effect;                          // +328
  RefPtr<Carousel> carousel;                          // +332

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(LayoutCarousel, 336);

// Texts, pictures, meters and carousels from a file, as a part of a screen.
struct Layout : Extends<Layout, SceneNode> {
  Vector3 position;                  // +300
  Vector3 scale{1, 1, 1};            // +312
  Vector4 axis_angle{0, 0, 1, 0};    // +324
  Be<float> scroll_speed = 0.1f;     // +340: screen heights a second, always to the left
  Be<float> scroll_limit = -0.5f;    // +344: what is left of this,
  Be<float> scroll_end = 2;          // +348: comes in again from here
  Vector<LayoutPictures> pictures;   // +352
  Vector<LayoutText> texts;          // +368
  Vector<LayoutMeter> meters;        // +384
  Vector<LayoutCarousel> carousels;  // +400

  ~Layout();

  bool ReadFields(KeyValueFile* file);

  // Fills it from a file, in place of what it had. The player's language may have its own.
  void Load(const char* name);
  // Makes it like another one, without the carousels.
  void CopyFrom(RefPtr<Layout> source);
  void Clear();

  // Its parts by their number in the file. With a number that doesn't exist, these change nothing,
  // and return null or white. Of equal pictures, they change the first.
  void SetTextByKey(int32_t text, const char* key);
  void SetWideText(int32_t text, const WideUnit* to);
  void SetNumber(int32_t text, int32_t number);
  void SetTextVisible(int32_t text, bool visible);
  void SetTextPulse(int32_t text, bool pulses);
  void SetTextColour(int32_t text, Colour colour);
  Colour GetTextColour(int32_t text) const;
  RefPtr<TextElement> GetText(int32_t text) const;
  void SetPicture(int32_t picture, RefPtr<Texture> texture);
  void SetPictureTint(int32_t picture, Colour colour);
  void SetPictureVisible(int32_t picture, bool visible);
  RefPtr<Carousel> GetCarousel(int32_t carousel) const;
  // Turn to another item, with the carousel's effect where that is.
  void TurnToNext(int32_t carousel);
  void TurnToPrevious(int32_t carousel);
};
GUEST_SIZE(Layout, 416);

// A new one with what its file describes, and one like another. Null without memory.
RefPtr<Layout> LoadLayout(const char* file);
RefPtr<Layout> CopyLayout(const RefPtr<Layout>& source);

}  // namespace tavrin
