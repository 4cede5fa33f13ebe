#pragma once

#include "game/scene/scene_node.h"

namespace tavrin {

struct Font;
struct RenderContext;
struct ResourceNode;

// The time that is left, over a picture. It shows from its start to its deadline.
struct CountdownNode : Extends<CountdownNode, SceneNode> {
  CountdownNode();

  Be<double> start, deadline;       // +304: on the clock of the running game
  RefPtr<Font> font;                // +320
  RefPtr<ResourceNode> background;  // +324
  RefPtr<RenderContext> context;    // +328: shows the background alone

  // Starts a countdown. Two equal times end it.
  void SetTimes(double start, double deadline);
};
GUEST_SIZE(CountdownNode, 336);

}  // namespace tavrin
