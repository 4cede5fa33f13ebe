#pragma once

#include "game/core/title.h"
#include "game/scene/scene_node.h"

namespace tavrin {

// A row of items with one in front of the others. Moving to the next one slides the row.
struct Carousel : Extends<Carousel, SceneNode> {
  // Where the row stands: with the current item, with the first one, or with its middle in place.
  // Others leave it with the first one in place.
  enum class Layout : uint32_t { kCurrent, kFirst, kCentred };
  static constexpr float kEverywhere = -1;  // as a window

  Be<Layout> layout;               // +300
  Be<float> window = kEverywhere;  // +304: items are full up to this distance, in steps
  Be<int32_t> current;             // +308: -1 for none
  Vector3 step{title::Float{0x820151B0}, 0, 0};     // +312: from one item to the next
  Vector3 pop_out;                                  // +324: of the one in front
  Be<float> far_scale = title::Float{0x82008B30};   // +336: of all but the one in front
  Vector<RefPtr<SceneNode>> items;                  // +340
  Be<float> slide_time = title::Float{0x82008B30};  // +356: seconds
  Be<float> opacity = 1;                            // +360: of items that are full
  Be<double> moved;      // +368: when, below 0 when it went back, and 0 while it stands still
  Be<double> pad_moved;  // +376: when the pad did so

  // Without a slide. An index that doesn't exist counts as -1.
  void SetCurrent(int32_t index);
  // Both return whether there was one.
  bool Next();
  bool Previous();
  // Null when there is none.
  RefPtr<SceneNode> GetCurrentItem() const;
  // Where an item belongs when the row stands still. In a row that follows the current item, the
  // others come out on the wrong side of it.
  Vector3 ItemPosition(int32_t index) const;
  Vector3 CurrentItemPosition() const;
  // Moves the row as the active user's pad asks. Returns whether it asked.
  bool HandlePad();
};
GUEST_SIZE(Carousel, 384);

}  // namespace tavrin
