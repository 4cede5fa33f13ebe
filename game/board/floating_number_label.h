#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/vector3.h"

namespace tavrin {

struct TextElement;

// A number that drifts away from the cards that scored it.
struct FloatingNumberLabel : Extends<FloatingNumberLabel, RefCountedObject> {
  FloatingNumberLabel();

  Be<double> start_time;        // +48: on the board's clock
  Be<double> end_time;          // +56
  Vector3 position, drift;      // +64
  Be<int32_t> number;           // +88
  RefPtr<TextElement> element;  // +92
};
GUEST_SIZE(FloatingNumberLabel, 96);

}  // namespace tavrin
