#pragma once

#include "game/board/item_stack.h"
#include "game/core/cubic_path.h"

namespace tavrin {

// Shows a value as piles of chips. Each pile has chips of one worth.
struct ChipPiles : Extends<ChipPiles, SceneNode> {
  static constexpr int kStacks = 10;

  ChipPiles();
  ~ChipPiles();

  Be<int32_t> value;         // +300
  Be<float> spacing = 0.5f;  // +304: of the piles
  Be<float> unused_308;
  RefPtr<ItemStack> stacks[kStacks];  // +312: the most valuable chips first
  Be<float> bounce_heights[kStacks];  // +352
  Be<float> bounce_speeds[kStacks];   // +392
  Be<uint32_t> unused_432[kStacks];
  Be<float> places[kStacks];  // +472: on the path; they move up when a pile is gone
  Be<bool> unused_512 = true;
  CubicPath path;  // +516: a triangle of four rows

  void SetValue(int32_t value);
};
GUEST_SIZE(ChipPiles, 584);

}  // namespace tavrin
