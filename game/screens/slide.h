#pragma once

#include "game/core/vector3.h"

namespace tavrin {

struct SceneNode;

// Moves what a screen shows to its place while it comes in, and away again while it goes: by the
// seconds since that began. It can't be seen before and afterwards. The node may be null.
enum class SlideSide { kBelow = -1, kAbove = 1 };
void SlideIn(SceneNode* node, Float2 place, float time, float duration,
             SlideSide from = SlideSide::kBelow);
void SlideOut(SceneNode* node, Float2 place, float time, float duration,
              SlideSide to = SlideSide::kBelow);

// Where a page stands that comes in from the side, or goes there, by the seconds since that began.
Vector3 PlaceFromSide(float time);
Vector3 PlaceToSide(float time);

}  // namespace tavrin
