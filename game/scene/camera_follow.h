#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/vector3.h"

namespace tavrin {

struct Camera;

// Keeps a camera within a distance of its target, seen from above, and turned to it.
struct CameraFollow {
  RefPtr<Camera> camera;                           // +0
  Vector3 target;                                  // +4
  Vector3 heading;                                 // +16: direction of the target's last move
  Be<float> nearest = title::Float{0x8200AB80};    // +28
  Be<float> farthest = title::Float{0x82009064};   // +32
  Be<float> unused_36 = title::Float{0x8202B0B4};  // +36
  Be<float> unused_40 = title::Float{0x82019498};  // +40

  // Takes the camera of that name, or none if there is no such camera.
  void SetCamera(const char* name);
  void SetTarget(Vector3 target);
  // Moves and turns the camera.
  void Update();
};
GUEST_SIZE(CameraFollow, 44);

}  // namespace tavrin
