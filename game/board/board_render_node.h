#pragma once

#include "game/scene/scene_node.h"

namespace tavrin {

// The node under which a board shows its markers.
struct BoardRenderNode : Extends<BoardRenderNode, SceneNode> {
  Be<uint32_t> unused_300;
};
GUEST_SIZE(BoardRenderNode, 304);

}  // namespace tavrin
