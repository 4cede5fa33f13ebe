#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

// Lets two players take their seats: anyone who presses A gets the next one. The screen draws
// nothing itself; layouts show its values.
struct TwoPlayerJoinScreen : Extends<TwoPlayerJoinScreen, ScreenBase> {
  static constexpr int kSeats = 2;
  static constexpr int32_t kFree = -1;

  Be<int32_t> pads[kSeats] = {kFree, kFree};  // +4896: the pad on each seat
  RefPtr<TuningValue> full_value;             // +4904: 1 when both seats are taken
  RefPtr<TuningValue> unused_4908;
  RefPtr<TuningValue> free_values[kSeats];     // +4912: 1 while the seat is free
  RefPtr<TuningValue> taken_values[kSeats];    // +4920: 1 while it isn't
  RefPtr<TuningValue> name_values[kSeats];     // +4928
  RefPtr<TuningValue> picture_values[kSeats];  // +4936
};
GUEST_SIZE(TwoPlayerJoinScreen, 4944);

}  // namespace tavrin
