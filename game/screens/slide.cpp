#include "game/screens/slide.h"

#include "game/core/cubic_curve.h"
#include "game/scene/scene_node.h"

namespace tavrin {
namespace {

float Ease(float time, float duration) {
  const float part = time / duration;
  return EvalSmoothCurve(part < 1 ? part : 1);
}

}  // namespace

void SlideIn(SceneNode* node, Float2 place, float time, float duration) {
  if (node) node->SetPosition({place.x, place.y - (1 - Ease(time, duration)), 0});
}
void SlideOut(SceneNode* node, Float2 place, float time, float duration) {
  if (node) node->SetPosition({place.x, place.y - Ease(time, duration), 0});
}

}  // namespace tavrin
