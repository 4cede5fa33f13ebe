#pragma once

#include "game/render/draw_record.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct RenderObject;

// The effect of models without one. It is loaded at the start of the graphics.
inline constexpr title::Text kStandardEffect{0x8202C698};

// Shows a model, once that is loaded.
struct ResourceNode : Extends<ResourceNode, SceneNode> {
  RefPtr<RenderObject> model;                // +300
  RefPtr<Material> material;                 // +304: in place of the model's own
  Be<bool> single_part;                      // +308
  Be<uint32_t> part;                         // +312: the only one that is drawn then
  Be<BlendMode> blend = BlendMode::kOpaque;  // +316
  Be<bool> unit_size;                        // +320: its longest edge is scaled to 1
  Be<uint8_t> padding_321[3];

  // Loads it in the background.
  void SetResourceByName(const char* path);
};
GUEST_SIZE(ResourceNode, 324);

}  // namespace tavrin
