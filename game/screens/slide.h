#pragma once

#include "game/core/vector3.h"

namespace tavrin {

struct SceneNode;

// Slides a screen's content into place, and out again. `time` is in seconds since that began. The
// content is hidden before it comes in and after it has gone. The node may be null.
enum class SlideSide { kBelow = -1, kAbove = 1 };
void SlideIn(SceneNode* node, Float2 place, float time, float duration,
             SlideSide from = SlideSide::kBelow);
void SlideOut(SceneNode* node, Float2 place, float time, float duration,
              SlideSide to = SlideSide::kBelow);

// Where a page is while it slides in from the side, or out to it, this many seconds after the
// start.
Vector3 PlaceFromSide(float time);
Vector3 PlaceToSide(float time);

}  // namespace tavrin
