#pragma once

#include "game/scene/scene_node.h"

namespace tavrin {

struct DualTextureNode;
struct GpuSurface;

// How one item of a list comes to its new row.
struct ScrollListMove {
  Be<double> start, end;  // on the game clock; an end of 0 stands for no move
  Vector3 from, to;       // +16
};
GUEST_SIZE(ScrollListMove, 40);

// A column of items, of which a few are shown. One that isn't active any more leaves it.
struct ScrollList : Extends<ScrollList, SceneNode> {
  ScrollList();
  ~ScrollList();

  Be<bool> unused_300 = true;
  Be<float> row_height = 1;  // +304
  Be<float> column_step;     // +308: to the side, from row to row
  Be<float> unused_312[2] = {0.5f, 0.5f};
  Be<int32_t> unused_320 = -1;
  Be<int32_t> shown_count = 10;     // +324
  Vector<RefPtr<SceneNode>> items;  // +328
  Vector<ScrollListMove> moves;     // +344: of each item
  Be<float> unused_360 = 1;
  RefPtr<DualTextureNode> row_pictures;  // +364
  RefPtr<GpuSurface> texture;            // +368
  Be<int32_t> first_shown;               // +372
  Be<double> unused_376[2];
  Be<bool> animated;  // +392: items slide to new rows
  Be<uint8_t> padding_393[7];
};
GUEST_SIZE(ScrollList, 400);

}  // namespace tavrin
