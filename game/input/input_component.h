#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

struct BoardBase;
struct TuningValue;

// Reads pads and keys once a frame, and lets the board that is played do the same.
struct InputComponent : Extends<InputComponent, NamedObjectBase> {
  Ptr<BoardBase> target;                        // +136: not owned
  RefPtr<TuningValue> board_input, unused_144;  // +140: whether a board takes input
};
GUEST_SIZE(InputComponent, 148);

// Null when the board goes.
void InputComponentSetTarget(InputComponent* component, BoardBase* target);

}  // namespace tavrin
