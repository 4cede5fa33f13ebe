#pragma once

#include "game/core/types.h"

namespace tavrin {

// The cells of a scored hand, numbered along the rows from the lowest row up.
struct HandLine {
  Be<uint8_t> first;
  Be<uint8_t> end;     // one step after the last
  Be<uint8_t> stride;  // 1 in a row, 5 in a column
  Be<uint8_t> unused_3;
};
GUEST_SIZE(HandLine, 4);

}  // namespace tavrin
