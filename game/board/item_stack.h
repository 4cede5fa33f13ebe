#pragma once

#include "game/core/vector.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct Definition;
struct RenderObject;
struct ResourceNode;
struct Sprite;

// One of the items. Places are relative to the stack, with z up the pile.
struct StackItem {
  Be<float> time;  // when it was added, on the game clock
  Vector3 position, velocity, acceleration;
};
GUEST_SIZE(StackItem, 40);

// A pile of equal items, such as chips. New ones fall onto it one by one.
struct ItemStack : Extends<ItemStack, SceneNode> {
  ItemStack();
  ~ItemStack();

  RefPtr<RenderObject> model;       // +300: of each item
  RefPtr<Sprite> shadow;            // +304
  RefPtr<ResourceNode> model_node;  // +308: draws the model once for each item
  Vector<StackItem> items;          // +312: the lowest first
  Be<float> item_thickness;         // +328
  Be<float> height_offset;          // +332: of the whole pile, which may bounce
  RefPtr<Definition> landing;       // +336: effect where an item lands

  // Loads the model in the background. Nothing is shown before it is there.
  void SetModelByName(const char* path);
  void AddItems(uint32_t count);
  // Takes items from the top.
  void PopItems(int32_t count);
};
GUEST_SIZE(ItemStack, 340);

}  // namespace tavrin
