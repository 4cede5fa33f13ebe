#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct Definition;
struct Layout;
struct TuningValue;

// The shop, where credits buy themes, player pictures and solutions of puzzles. Each kind has a
// page with a carousel.
struct UnlockShopScreen : Extends<UnlockShopScreen, ScreenBase> {
  enum Page : int32_t { kThemes, kPictures, kSolutions };
  static constexpr int kPages = 3;

  UnlockShopScreen();
  ~UnlockShopScreen();

  Be<uint32_t> unused_4896[2];
  Be<double> step_time;                    // +4904: of the last step, on the program's clock
  RefPtr<Carousel> items;                  // +4912: of the page in front
  RefPtr<Definition> step_effect;          // +4916
  RefPtr<Layout> layout;                   // +4920
  RefPtr<Layout> pages[kPages];            // +4924
  RefPtr<TuningValue> page_marks[kPages];  // +4936: 1 for the page in front; in reverse order
  Be<uint32_t> padding_4948;
};
GUEST_SIZE(UnlockShopScreen, 4952);

}  // namespace tavrin
