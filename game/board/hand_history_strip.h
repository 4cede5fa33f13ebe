#pragma once

#include "game/board/hand_card_row.h"

namespace tavrin {

// The latest hands, in a line. New ones slide in at its end, old ones fade.
struct HandHistoryStrip : Extends<HandHistoryStrip, SceneNode> {
  HandHistoryStrip();

  Be<float> spacing;  // +300
  Be<bool> unused_304;
  Be<bool> to_right;          // +305: it grows to the right, else to the left
  Be<bool> slide_out = true;  // +306: hands move down while they fade
  Vector3 unused_308;
  Vector<RefPtr<HandCardRow>> rows;  // +320: the oldest first

  void AddHand(const Vector<CardValue>& cards, int32_t count);
  // Once a frame.
  void Update();
};
GUEST_SIZE(HandHistoryStrip, 336);

}  // namespace tavrin
