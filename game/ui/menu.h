#pragma once

#include "game/core/vector3.h"
#include "game/engine/resource.h"

namespace tavrin {

struct Definition;
struct KeyValueFile;
struct MotionPath;
struct SceneNode;
struct TextElement;
struct TuningValue;
struct Visual;

enum class MenuAction : int32_t {
  kCommand = 0,    // the target is a screen to show, or a command
  kOpenChild = 1,  // the target is a screen
  kBack = 2,
  kForward = 3,
  kClose = 4,  // all children
};

// One choice of a menu: what its file says, and how it is shown.
struct MenuItem {
  PathBuffer label_key;    // in the string table; without it the entry can't be selected
  PathBuffer caption;      // +260: key of the description
  PathBuffer target;       // +520
  Be<MenuAction> action;   // +780
  Be<uint32_t> parameter;  // +784: for the screen that opens
  PathBuffer icon_file;    // +788: a model or a layout
  Vector3 icon_offset;     // +1048
  Be<float> label_size = title::Float{0x820289D8};     // +1060
  Be<float> selected_size = title::Float{0x820289D4};  // a factor
  Be<float> icon_scale = 1;
  PathBuffer enter_effect, leave_effect, activate_effect;  // +1072: names of definitions
  RefPtr<TextElement> label;                               // +1852
  RefPtr<TextElement> value_text;                          // +1856: shows the tuning value
  PathBuffer font;                                         // +1860
  RefPtr<SceneNode> icon;                                  // +2120
  // How it changes when it is selected or left, from the moment of start_time on.
  Be<float> start_size = 1, target_size = 1;                                   // +2124
  Be<float> start_depth, target_depth;                                         // +2132
  Colour target_colour{0, 0, 0, 1}, start_colour{0, 0, 0, 1};                  // +2140
  Be<double> start_time;                                                       // +2176
  RefPtr<Definition> enter_definition, leave_definition, activate_definition;  // +2184
  Be<bool> selectable = true;                                                  // +2196
  PathBuffer shown_tuning;           // +2197: name of the tuning value that the entry changes
  RefPtr<TuningValue> tuning_value;  // +2460
  Be<float> value_offset = title::Float{0x820289D0};  // +2464: of its text, in pixels
  PathBuffer fourth_text, fifth_text;                 // +2468
  Vector2 extra_pair;                                 // +2988
  Vector3 extra_vector;                               // +2996
  RefPtr<RefCountedObject> unused_3008[2];
  Be<int32_t> label_align;  // +3016

  bool ReadFields(KeyValueFile* file);
  bool IsSelectable() const { return selectable && !label_key.empty(); }

  void SpawnActivateObject();
};
GUEST_SIZE(MenuItem, 3024);

// A picture behind the menu.
struct MenuBackdrop {
  RefPtr<Visual> visual;
  PathBuffer texture;
  Vector3 position;  // +264
  Vector2 size;      // +276: in pixels
};
GUEST_SIZE(MenuBackdrop, 284);

// A column of entries, one of which is selected, from a file.
struct Menu : Extends<Menu, Resource> {
  static constexpr int32_t kKind = 16;
  // From one step to the next while a stick is held, in seconds.
  static constexpr title::Double kRepeatDelay{0x820049D0};

  Vector3 unused_88;
  Be<float> unused_100 = 1;
  Be<uint32_t> selected;                                      // +104
  Be<float> row_spacing = title::Float{0x8200DDA0};           // +108
  Be<float> column_step;                                      // sideways, from row to row
  Colour colour{1, 1, 1, 1}, selected_colour{1, 1, 0.5f, 1};  // +116: of the labels
  RefPtr<SceneNode> node;                                     // +148: all that is shown
  RefPtr<TextElement> caption;                                // +152: describes the selected entry
  RefPtr<TextElement> title;                                  // +156
  PathBuffer title_font, caption_font;                        // +160
  PathBuffer render_context;                                  // +680
  Vector<MenuItem> items;                                     // +940
  Be<double> stick_time;                        // +960: when a stick last did something
  PathBuffer enter_path_file, leave_path_file;  // +968
  RefPtr<MotionPath> enter_path, leave_path;    // +1488
  PathBuffer title_key;                         // +1496
  Vector3 title_position{0, 0.5f, 0};           // +1756
  Colour title_colour{1, 1, 1, 1};
  Be<float> title_size = title::Float{0x820009F0};  // +1784
  Vector3 caption_position{title::Float{0x8201FF34}, 0, 0};
  Colour caption_colour{1, 1, 1, 1};  // +1800
  Be<float> caption_size = title::Float{0x82028DAC};
  Be<float> caption_wrap_width = title::Float{0x82028DA8};  // +1820
  MenuBackdrop backdrop, overlay;                           // +1824
  Vector3 path_offset;                                      // +2392: added to the motion paths
  Colour corner_colours[4];                                 // +2404
  RefPtr<RefCountedObject> unused_2468;
  PathBuffer spare_text_1;  // +2472
  Vector3 spare_vector_1;
  Vector2 spare_pair;  // +2744
  PathBuffer spare_text_2;
  RefPtr<RefCountedObject> unused_3012;
  PathBuffer joined_keys[4];                         // +3016: texts that are shown as one
  PathBuffer joined_font;                            // +4056
  Be<float> joined_size = title::Float{0x82028DAC};  // +4316
  Vector3 joined_offset;                             // from the overlay, in pixels
  Vector3 spare_vector_2;                            // +4332
  RefPtr<RefCountedObject> joined_marks[4];  // +4344: the joined text is shown if the first is set
  RefPtr<TextElement> joined_text;           // +4360
  Be<float> way_in;                          // how far it has come along enter_path

  bool ReadFields(KeyValueFile* file);

  // Starts the change of an entry to how it looks while it is selected, or while it isn't.
  void HighlightItem(MenuItem* item, bool highlighted);
  // Shows the description of the selected entry.
  void ShowCaption();
  // The entry, or else the next one that can be selected.
  uint32_t FindSelectableItem(uint32_t index) const;

  // The selected entry, or null.
  MenuItem* CurrentItem() const;
  // Once a frame for the menu that the player moves in: takes the pads of the player, or all of
  // them.
  void Update(bool all_pads);
  // The entry, or the next one that can be selected.
  void SelectItem(uint32_t index);
  // Changes the value that the selected entry shows. False when it has none.
  bool ChangeValue(int by);

  void SetVisible(bool visible);
  // Its backdrop gets this layer, and all else of the menu lies above that.
  void SetLayer(int32_t layer);
  // Whether the player is in this one of several menus. In the others, no entry stands out.
  void SetEntered(bool entered);
  // Places the menu on its way in or out, by the seconds since that began.
  void FollowEnterPath(float time);
  void FollowLeavePath(float time);
};
GUEST_SIZE(Menu, 4368);

}  // namespace tavrin
