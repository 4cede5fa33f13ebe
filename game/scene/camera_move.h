#pragma once

#include "game/scene/game_object.h"

namespace tavrin {

struct Camera;

struct CameraMoveDefinition : Extends<CameraMoveDefinition, Definition> {
  Be<float> duration = 2;                           // +360: seconds there, and as many back
  Be<bool> follow_object = true;                    // +364: otherwise it stays where it is
  Be<bool> use_zoom;                                // +365
  Be<float> follow_factor = 1;                      // +368: how much of the way to the object
  Be<float> zoom_angle = title::Float{0x82005578};  // +372: field of view in degrees

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(CameraMoveDefinition, 376);

// Moves the scene's camera to its own place, and back. A newer one takes the camera over.
struct CameraMoveObject : Extends<CameraMoveObject, GameObject> {
  explicit CameraMoveObject(CameraMoveDefinition* definition);
  ~CameraMoveObject();

  Matrix home = kIdentity;                       // +184: of the camera, before any move
  RefPtr<CameraMoveDefinition> move_definition;  // +248
  RefPtr<Camera> camera;                         // +252
  Vector3 start_position;                        // +256: where this move found the camera
  Vector3 target_position;                       // +268
  Vector3 home_position;                         // +280: where it goes back to
  Be<float> start_view, target_view, home_view;  // +292: fields of view
  Be<uint32_t> unused_304;
  Vector3 frame_point{0, title::Float{0x82025B70}, 0};  // +308: stays in the picture
};
GUEST_SIZE(CameraMoveObject, 320);

// Whether moves that start from now on may take the camera.
void CameraMoveSetEnabled(bool enabled);
// Sets how long the move that has just begun lives, and so how long it can hold the camera.
void CameraMoveSetLifetime(float seconds);

}  // namespace tavrin
