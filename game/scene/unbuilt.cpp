#include "game/scene/camera_follow.h"
#include "game/scene/emitter_manager.h"
#include "game/scene/motion_path.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreateEmitterManager() { return UNBUILT(); }
[[gnu::weak]] void CameraFollowSetCamera(CameraFollow*, const char*) { UNBUILT(); }
[[gnu::weak]] void CameraFollowSetTarget(CameraFollow*, Vector3) { UNBUILT(); }
[[gnu::weak]] void CameraFollowUpdate(CameraFollow*) { UNBUILT(); }
[[gnu::weak]] void EvaluatePathTransform(const MotionPath*, PathKey*, float) { UNBUILT(); }

}  // namespace tavrin
