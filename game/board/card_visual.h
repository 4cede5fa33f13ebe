#pragma once

#include "game/board/hand_goal.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct ResourceNode;

// The face of a card: a picture of its rank and one of its suit.
struct CardVisual : Extends<CardVisual, SceneNode> {
  CardVisual();

  Be<bool> second_look;                 // +300
  CardValue value{CardValue::kAce, 1};  // +304
  RefPtr<SceneNode> unused_312[2];
  Vector3 suit_position;     // +320
  Be<float> suit_scale = 1;  // +332
  Vector2 unused_336;
  Be<bool> face_down;                // +344
  RefPtr<ResourceNode> rank_node;    // +348
  RefPtr<ResourceNode> symbol_node;  // +352: shown in place of the rank while it vanishes
  RefPtr<ResourceNode> suit_node;    // +356
  RefPtr<SceneNode> unused_360;
  Be<bool> tinted;        // +364: in the configuration's highlight colour
  Be<float> opacity = 1;  // +368

  void SetSecondLook(bool second_look);
  void SetValue(const CardValue& value);
  void SetSuitPosition(const Vector3& suit_position);
  void SetSuitScale(float suit_scale);
  void ShowSymbol(bool symbol);
};
GUEST_SIZE(CardVisual, 372);

}  // namespace tavrin
