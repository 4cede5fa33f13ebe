#pragma once

#include "game/board/hand_goal.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct CardVisual;
struct TextElement;

// Up to nine cards of a hand side by side, with a number beside them if it is above 1. They can fly
// in from a point, and back to it.
struct HandCardRow : Extends<HandCardRow, SceneNode> {
  static constexpr uint32_t kMaxCards = 9;

  HandCardRow();
  explicit HandCardRow(const Vector<CardValue>& values);

  Be<bool> second_look;       // +300: of the cards
  Be<bool> at_rest = true;    // +301: they don't fly
  Be<float> opacity = 1;      // +304
  Be<float> card_width, gap;  // +308
  Be<double> start_time;      // +320: when the cards were set or sent back
  Be<uint32_t> unused_328[2];
  Be<double> arrival_time;           // +336: in a strip of hands; 0 until then
  Vector<RefPtr<CardVisual>> cards;  // +344
  Vector3 start;                     // +360: where they fly in from
  Vector3 places[kMaxCards];         // +372
  Be<bool> leaving;                  // +480
  Be<uint32_t> count = 1u;           // +484
  RefPtr<TextElement> count_text;    // +488
  Be<uint32_t> padding_492;

  void SetCards(const Vector<CardValue>& values);
  void ClearCards();
  void SetSecondLook(bool second_look);
  // The size and place of the suits' pictures on the cards.
  void SetSuitSize(float size);
  void SetSuitPosition(const Vector3& offset);
  void SetGap(float gap);
  float GetWidth() const;
  // Sends the cards back to where they came from.
  void SendBack();
};
GUEST_SIZE(HandCardRow, 496);

}  // namespace tavrin
