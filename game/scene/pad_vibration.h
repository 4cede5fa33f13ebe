#pragma once

#include "game/scene/game_object.h"

namespace tavrin {

// How strong the motors are, from 0 to 1.
struct PadVibrationDefinition : Extends<PadVibrationDefinition, Definition> {
  Be<float> left_motor = 0.5f, right_motor = 0.5f;  // +360

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(PadVibrationDefinition, 368);

// Makes a pad vibrate as long as it lives, or until a newer one takes the pad over.
struct PadVibrationObject : Extends<PadVibrationObject, GameObject> {
  explicit PadVibrationObject(PadVibrationDefinition* definition);

  RefPtr<PadVibrationDefinition> vibration_definition;  // +184
  Be<bool> started;                                     // +188
  Be<uint32_t> pad;                                     // +192
  Be<uint8_t> padding_196[4];
};
GUEST_SIZE(PadVibrationObject, 200);

}  // namespace tavrin
