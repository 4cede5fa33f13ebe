#pragma once

#include "game/core/title.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct GpuSurface;

// Holds two textures of list rows. It shows nothing by itself.
struct DualTextureNode : Extends<DualTextureNode, SceneNode> {
  DualTextureNode();
  ~DualTextureNode();

  Be<float> values[3] = {title::Float{0x8202C400}, 0.5f, 0.5f};  // +300: nothing reads them
  RefPtr<GpuSurface> front, back;                                // +312
};
GUEST_SIZE(DualTextureNode, 320);

}  // namespace tavrin
