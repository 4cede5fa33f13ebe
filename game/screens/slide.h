#pragma once

#include "game/core/vector3.h"

namespace tavrin {

struct SceneNode;

// Moves what a screen shows up to its place while it comes in, and down again while it goes: by the
// seconds since that began. The node may be null.
void SlideIn(SceneNode* node, Float2 place, float time, float duration);
void SlideOut(SceneNode* node, Float2 place, float time, float duration);

// Where a page stands that comes in from the side, or goes there, by the seconds since that began.
Vector3 PlaceFromSide(float time);
Vector3 PlaceToSide(float time);

}  // namespace tavrin
