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
struct LayoutGroupRecord {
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
GUEST_SIZE(LayoutGroupRecord, 856);

// A text, fixed or that of a tuning value.
struct LayoutRowRecord {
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
GUEST_SIZE(LayoutRowRecord, 880);

// A bar that follows a tuning value. Panels have these, too.
struct LayoutItemRecord {
  Be<int32_t> draw_order = 1;  // +0
  ImageSpec properties;       // +4: the bar looks here, so the record stays in place while it lives
  PathBuffer value_tuning;    // +340
  RefPtr<BarMeter> meter;     // +600
  RefPtr<TuningValue> value;  // +604

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(LayoutItemRecord, 608);

// A carousel whose items are layouts of their own files.
struct LayoutEntryRecord {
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
GUEST_SIZE(LayoutEntryRecord, 336);

// Texts, pictures, meters and carousels from a file, as a part of a screen.
struct Layout : Extends<Layout, SceneNode> {
  Vector3 position;                   // +300
  Vector3 scale{1, 1, 1};             // +312
  Vector4 axis_angle{0, 0, 1, 0};     // +324
  Be<float> scroll_speed = 0.1f;      // +340: screen heights a second, always to the left
  Be<float> scroll_limit = -0.5f;     // +344: what is left of this,
  Be<float> scroll_end = 2;           // +348: comes in again from here
  Vector<LayoutGroupRecord> groups;   // +352
  Vector<LayoutRowRecord> rows;       // +368
  Vector<LayoutItemRecord> items;     // +384
  Vector<LayoutEntryRecord> entries;  // +400

  ~Layout();

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(Layout, 416);

// Fills it from a file, in place of what it had. The player's language may have its own.
void LayoutLoadFile(Layout* layout, const char* name);
// Makes it like another one, without the carousels.
void LayoutInstantiateFrom(Layout* layout, RefPtr<Layout> source);
void LayoutClear(Layout* layout);

// Parts of a layout by their number in the file. With a number that doesn't exist, they change
// nothing, and return null or white. In a group, they change the first picture.
void LayoutSetRowTextByKey(Layout* layout, int32_t row, const char* key);
void LayoutSetRowTextWide(Layout* layout, int32_t row, const WideUnit* text);
void LayoutSetRowNumber(Layout* layout, int32_t row, int32_t number);
void LayoutSetRowVisible(Layout* layout, int32_t row, bool visible);
void LayoutSetRowPulse(Layout* layout, int32_t row, bool pulses);
void LayoutSetRowColour(Layout* layout, int32_t row, Colour colour);
Colour LayoutGetRowColour(Layout* layout, int32_t row);
WideUnit* LayoutGetRowTextBuffer(Layout* layout, int32_t row);
RefPtr<TextElement> LayoutGetRowElement(Layout* layout, int32_t row);
void LayoutSetGroupTint(Layout* layout, int32_t group, Colour colour);
void LayoutSetGroupElementVisible(Layout* layout, int32_t group, bool visible);
void LayoutSetGroupTexture(Layout* layout, int32_t group, RefPtr<Texture> texture);
RefPtr<Carousel> LayoutGetCarousel(Layout* layout, int32_t entry);
// Turn to another item, with the entry's effect where that is.
void LayoutCarouselNext(Layout* layout, int32_t entry);
void LayoutCarouselPrevious(Layout* layout, int32_t entry);

}  // namespace tavrin
