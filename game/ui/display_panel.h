#pragma once

#include "game/engine/resource.h"
#include "game/ui/layout.h"

namespace tavrin {

struct Font;

// What a panel's file describes, in the same units as that of a layout.

// One text of a panel.
struct PanelText {
  Be<int32_t> draw_order = 2;                  // +0
  PathBuffer text_key;                         // +4
  PathBuffer font_name;                        // +264
  PathBuffer text_tuning;                      // +524: tuning value to show
  Colour color{1, 1, 1, 1};                    // +784
  Vector2 place;                               // +800
  Be<float> size = title::Float{0x82021350};   // +808
  Be<float> width = title::Float{0x82021354};  // +812: of the longest line
  Be<int32_t> align_x, align_y;                // +816
  RefPtr<TextElement> element;                 // +824
  RefPtr<TuningValue> value;                   // +828
  Be<bool> raw_number;                         // +832
  Be<float> flash_time;                        // +836
  Be<bool> scrolls, pulses;                    // +840
  Be<float> pulse_amplitude;                   // +844
  Be<float> pulse_rate = 1;                    // +848
  RefPtr<Font> font;                           // +852
  Be<double> shown_change = -1;                // +856
  Be<uint32_t> visible_lines = 100u;           // +864

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(PanelText, 872);

// Equal pictures in a row.
struct PanelPictures {
  Be<int32_t> draw_order;             // +0
  PathBuffer texture;                 // +4
  Vector2 place;                      // +264
  Vector2 visual_size;                // +272
  Be<uint32_t> visual_count = 1u;     // +280
  Vector2 visual_step;                // +284
  PathBuffer count_tuning;            // +292: tuning value that says how many are shown
  RefPtr<TuningValue> count_value;    // +552
  Be<bool> scrolls;                   // +556
  PathBuffer picture_tuning;          // +557: tuning value whose picture they show
  RefPtr<TuningValue> picture_value;  // +820
  Vector<RefPtr<Visual>> visuals;     // +824

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(PanelPictures, 840);

// Texts, icons and meters that follow tuning values by themselves. A panel slides in while the
// tuning value that is its trigger is set, and out when that is 0. Found by the name of its file:
// GetOrLoadResource<DisplayPanel>(path); the player's language may have its own.
struct DisplayPanel : Extends<DisplayPanel, Resource> {
  static constexpr int32_t kKind = 17;

  RefPtr<SceneNode> root;             // +88
  Vector3 hidden_offset{1, 0, 0};     // +92: from its position to where it hides
  Vector3 position;                   // +104
  Vector3 scale{1, 1, 1};             // +116
  Vector4 axis_angle{0, 0, 1, 0};     // +128
  Be<double> last_update;             // +144: seconds, 0 before the first
  Be<float> transition_time = 0.5f;   // +152
  PathBuffer trigger_name;            // +156
  RefPtr<TuningValue> trigger;        // +416: without one, the panel always shows
  PathBuffer context;                 // +420: render context that shows it
  Vector<PanelPictures> pictures;     // +680
  Vector<PanelText> texts;            // +696
  Vector<LayoutMeter> meters;         // +712
  guest::CriticalSection panel_lock;  // +728: of all that is rebuilt or updated; after the list's
  Be<float> scroll_limit = -0.5f;     // +756
  Be<float> scroll_end = 2;           // +760
  Be<float> scroll_speed = 0.1f;      // +764

  ~DisplayPanel();

  bool ReadFields(KeyValueFile* file);

  // Texts of a panel by their number in the file.
  void SetTextByKey(uint32_t index, const char* key);
  void SetNumber(uint32_t index, int32_t number);
  // Sets the panel's trigger.
  void SetShown(bool shown);
  void SetScale(float scale);
  // Brings it up to date. The list of all panels does this each frame.
  void Update();
};
GUEST_SIZE(DisplayPanel, 768);

}  // namespace tavrin
