#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

// What the sample title does from its first page on. Its fonts have signs for a pad's buttons, and
// for the keys in their places; it shows those that the player uses.
struct SampleTitle : Extends<SampleTitle, NamedObjectBase> {
  RefPtr<ScreenBase> first_page;  // kept during games, so that it is as it was left
  Be<uint32_t> padding_140;
};

}  // namespace tavrin
