#pragma once

#include "game/data/image_spec.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct Sprite;

// A bar whose length shows a value. It follows the value as its style says.
struct BarMeter : Extends<BarMeter, SceneNode> {
  BarMeter();
  ~BarMeter();

  Ptr<const ImageSpec> style;  // +300: not owned; nothing is shown without one
  RefPtr<Sprite> sprite;       // +304: also a child
  Be<float> target;            // +308
  Be<float> value;             // +312: as it is shown
  Be<double> pulse_start;      // +320: 0 when it doesn't pulse

  // At once, or as fast as the style lets it.
  void SetValue(float value, bool at_once);
};
GUEST_SIZE(BarMeter, 328);

// Once a style was read: loads its texture, and takes lengths of more than 2 for pixels.
void PrepareImage(ImageSpec* style);

}  // namespace tavrin
