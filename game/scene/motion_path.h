#pragma once

#include "game/core/cubic_curve.h"
#include "game/core/cubic_path.h"
#include "game/core/matrix.h"
#include "game/engine/resource.h"

namespace tavrin {

struct KeyValueFile;

// A key of a motion path. The path also returns one for any moment between its keys.
struct PathKey {
  Be<float> time;                   // in seconds
  Vector3 position;                 // +4
  Vector3 move_tangent;             // of the curve through the positions
  Vector3 scale{1, 1, 1};           // +28
  Vector3 stretch_tangent;          // of the one through the scales
  Vector3 turn_axis{0, 0, 1};       // +52
  Be<float> turn_angle;             // in degrees until it is loaded
  Vector3 pivot;                    // +68: the point that it turns about
  Matrix rotation = kIdentity;      // +80
  Vector3 next_turn_axis{0, 0, 1};  // +144: from this key's rotation to the next one's
  Be<float> next_turn_angle;

  bool ReadFields(KeyValueFile* file);
  Matrix ToMatrix() const;  // places what follows the path
};
GUEST_SIZE(PathKey, 160);

// How something moves, turns and changes its size over time, from a file.
struct MotionPath : Extends<MotionPath, Resource> {
  static constexpr int32_t kKind = 13;
  enum PlayMode : int32_t { kOnce = 0, kLoop = 1, kBackAndForth = 2 };

  MotionPath();

  Be<PlayMode> play_mode;  // +88
  Be<bool> scale_units;    // +92: the file has pixels; then the position is a lower left corner
  Vector<PathKey> keys;    // +96
  CubicPath positions;     // +112
  CubicPath scales;        // +180
  Be<float> duration;      // +248
  CubicCurve easing;       // +252: of the turns

  bool ReadFields(KeyValueFile* file);

  // Fills position, scale, rotation and pivot of the key for a time in seconds. With fewer than two
  // keys, position and scale stay as they are.
  void Eval(PathKey* key, float time);
};
GUEST_SIZE(MotionPath, 272);

}  // namespace tavrin
