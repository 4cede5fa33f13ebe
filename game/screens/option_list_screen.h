#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct Layout;

// Lets the player change a given list of tuning values.
struct OptionListScreen : Extends<OptionListScreen, ScreenBase> {
  OptionListScreen();

  Be<double> input_time;                // +4896: when the player last moved or changed something
  RefPtr<Layout> layout;                // +4904
  RefPtr<Carousel> carousel;            // +4908: of the layout; its items are the rows
  Vector<RefPtr<TuningValue>> options;  // +4912: one for each row
  RefPtr<Definition> move_effect;       // +4928
  RefPtr<Definition> change_effect;     // +4932

  void SetOptions(Vector<RefPtr<TuningValue>> options);
};
GUEST_SIZE(OptionListScreen, 4936);

}  // namespace tavrin
