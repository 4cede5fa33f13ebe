#pragma once

#include "game/core/title.h"
#include "game/core/types.h"
#include "game/core/vector.h"
#include "game/core/vector3.h"
#include "game/engine/path_buffer.h"

namespace tavrin {

struct KeyValueFile;

enum class ButtonAction : int32_t {
  kNone,
  kCommand = 1,  // the target is a screen or a command
  kQuit = 3,
  kChoose = 4,  // the selected entry of the menu
  kBack = 6,
  kBackToo = 8,
  kTellScreen = 9,  // the target is something for the shown screen to do
};

// What a button of the pad does on a screen.
struct ButtonBinding {
  Be<ButtonAction> action;
  Text<256> target;

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ButtonBinding, 260);

// What the file of a screen says. Fields without a comment go to those of ScreenBase.
struct ScreenDefinition {
  static constexpr int kButtons = 14;
  // The presence value of screens that their class sets up: only their own file can change them.
  static constexpr uint32_t kSetsItselfUp = 7;

  PathBuffer class_name{title::Text{0x82007E88}};
  Be<bool> return_to = true;  // +260
  Be<bool> spare_flag;
  PathBuffer sound_group;                                                               // +262
  Vector<PathBuffer> menu_items;                                                        // +524
  Vector<PathBuffer> tuning_values;                                                     // +540
  Vector3 menu_target_position{title::Float{0x8201FF34}, title::Float{0x8200DDA0}, 0};  // +556
  Vector3 menu_base_position{title::Float{0x8200CE90}, 0.1f, 0};
  Vector3 menu_item_step{title::Float{0x8201FF30}, 0, 0};  // +580
  Be<float> selected_item_scale = 1;
  Be<float> other_item_scale = title::Float{0x82002050};
  Be<float> transition_length = 0.5f;  // +600
  PathBuffer item_list;
  Be<bool> any_pad, needs_online, needs_multiplayer;        // +864
  Be<uint32_t> presence_value;                              // +868
  ButtonBinding buttons[kButtons];                          // +872: see kButtonOf
  Vector3 camera_position{0, 0, title::Float{0x82001958}};  // +4512
  Vector3 camera_target, camera_up{0, 1, 0};

  // Bits of the pad's button word that the bindings stand for.
  static constexpr int kButtonOf[kButtons] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 12, 13, 14, 15};

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ScreenDefinition, 4548);

}  // namespace tavrin
