#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;

// Pages of text side by side. The player turns them and scrolls their texts.
struct PageCarouselScreen : Extends<PageCarouselScreen, ScreenBase> {
  PageCarouselScreen();

  Be<double> input_time;           // +4896: when a player last turned a page or scrolled
  RefPtr<Carousel> carousel;       // +4904
  RefPtr<Definition> page_effect;  // +4908
  RefPtr<RefCountedObject> unused_4912;
  Be<uint32_t> padding_4916;
};
GUEST_SIZE(PageCarouselScreen, 4920);

}  // namespace tavrin
