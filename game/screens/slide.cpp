#include "game/screens/slide.h"

#include <algorithm>

#include "game/core/cubic_curve.h"
#include "game/core/title.h"
#include "game/scene/scene_node.h"

namespace tavrin {
namespace {

float Ease(float time, float duration) {
  const float part = time / duration;
  return EvalSmoothCurve(part < 1 ? part : 1);
}

constexpr title::Float kSideRate{0x82001948}, kSide{0x8200194C};  // a second; how far it is

// How much of its way a page has gone.
float SideProgress(float time) { return std::min(time * kSideRate, 1.0f); }

}  // namespace

void SlideIn(SceneNode* node, Float2 place, float time, float duration) {
  if (node) node->SetPosition({place.x, place.y - (1 - Ease(time, duration)), 0});
}
void SlideOut(SceneNode* node, Float2 place, float time, float duration) {
  if (node) node->SetPosition({place.x, place.y - Ease(time, duration), 0});
}
Vector3 PlaceFromSide(float time) { return {kSide * (1 - SideProgress(time)), 0, 0}; }
Vector3 PlaceToSide(float time) { return {kSide * SideProgress(time), 0, 0}; }

}  // namespace tavrin
