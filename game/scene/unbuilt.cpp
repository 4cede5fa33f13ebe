#include "game/scene/camera_follow.h"
#include "game/scene/definition.h"
#include "game/scene/emitter_manager.h"
#include "game/scene/motion_path.h"
#include "game/scene/text_element.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void RegisterDefinitionTypes() { UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateEmitterManager() { return UNBUILT(); }
[[gnu::weak]] void TextElementSetText(TextElement*, const char*) { UNBUILT(); }
[[gnu::weak]] bool TextElementIsShown(TextElement*) { return UNBUILT(); }
[[gnu::weak]] void CameraFollowSetCamera(CameraFollow*, const char*) { UNBUILT(); }
[[gnu::weak]] void CameraFollowSetTarget(CameraFollow*, Vector3) { UNBUILT(); }
[[gnu::weak]] void CameraFollowUpdate(CameraFollow*) { UNBUILT(); }
[[gnu::weak]] void EvaluatePathTransform(const MotionPath*, PathKey*, float) { UNBUILT(); }

}  // namespace tavrin
