#include "game/screens/slide.h"

#include <algorithm>

#include "game/core/cubic_curve.h"
#include "game/scene/scene_node.h"

namespace tavrin {
namespace {

float Ease(float time, float duration) {
  const float part = time / duration;
  return EvalSmoothCurve(part < 1 ? part : 1);
}

// Moves by a part of the picture's height. Anything taller than that is still partly in sight then.
void Move(SceneNode* node, Float2 place, float way, SlideSide side) {
  node->SetPosition({place.x, place.y + way * static_cast<float>(side), 0});
}

constexpr float kFade = 1;  // seconds until a screen that is left disappears

constexpr float kSideRate = 2, kSide = 3;  // per second; distance

// How far a page has come on its way, from 0 to 1.
float SideProgress(float time) { return std::min(time * kSideRate, 1.0f); }

}  // namespace

void SlideIn(SceneNode* node, Float2 place, float time, float duration, SlideSide from) {
  if (!node) return;
  Move(node, place, 1 - Ease(time, duration), from);
  node->visible = time > 0;
}
void SlideOut(SceneNode* node, Float2 place, float time, float duration, SlideSide to) {
  if (!node) return;
  Move(node, place, Ease(time, duration), to);
  node->visible = time < std::min(duration, kFade);
}
Vector3 PlaceFromSide(float time) { return {kSide * (1 - SideProgress(time)), 0, 0}; }
Vector3 PlaceToSide(float time) { return {kSide * SideProgress(time), 0, 0}; }

}  // namespace tavrin
