#include "game/scene/camera_follow.h"
#include "game/scene/emitter_manager.h"
#include "game/scene/motion_path.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void EvaluatePathTransform(const MotionPath*, PathKey*, float) { UNBUILT(); }
[[gnu::weak]] MotionPath::MotionPath() { UNBUILT(); }

}  // namespace tavrin
