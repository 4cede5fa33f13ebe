#pragma once

#include "game/scene/game_object.h"

namespace tavrin {

struct Camera;

// Four waves to the side and four up and down, which add up. Frequencies are in turns a second.
struct CameraShakeDefinition : Extends<CameraShakeDefinition, Definition> {
  CameraShakeDefinition();

  Vector4 x_amplitudes, x_frequencies;  // +360
  Vector4 y_amplitudes, y_frequencies;  // +392

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(CameraShakeDefinition, 424);

// Shakes the camera of the scene as long as it lives.
struct CameraShakeObject : Extends<CameraShakeObject, GameObject> {
  explicit CameraShakeObject(CameraShakeDefinition* definition);
  ~CameraShakeObject();

  RefPtr<CameraShakeDefinition> shake_definition;  // +184
  RefPtr<Camera> camera;                           // +188: null when there is none
  Vector3 offset;                                  // +192: what it has moved the camera by
  Be<uint8_t> padding_204[4];
};
GUEST_SIZE(CameraShakeObject, 208);

// How far all shakes together have moved the camera. Subtract this when you note the camera's
// place, and add it when you set it.
Float3 GetCameraShake();

}  // namespace tavrin
