#include "game/render/material.h"
#include "game/render/render_resource.h"
#include "game/scene/visual_b.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] bool SceneNodeDraw(SceneNode*) { return UNBUILT(); }
[[gnu::weak]] VisualB::VisualB() { UNBUILT(); }
[[gnu::weak]] VisualB::~VisualB() { UNBUILT(); }
[[gnu::weak]] void VisualBSetTexture(VisualB*, RefPtr<Texture>) { UNBUILT(); }

}  // namespace tavrin
