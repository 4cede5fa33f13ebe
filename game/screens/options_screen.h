#pragma once

#include "game/frontend/screen_base.h"
#include "game/profile/save_data.h"

namespace tavrin {

struct Carousel;
struct Layout;

// The player's options in a list: the volumes of music and sounds, and the switches.
struct OptionsScreen : Extends<OptionsScreen, ScreenBase> {
  OptionsScreen();

  Be<double> input_time;             // +4896: when the player last moved or switched something
  RefPtr<Carousel> carousel;         // +4904: its items are the layouts below
  RefPtr<Definition> turn_effect;    // +4908
  RefPtr<Definition> switch_effect;  // +4912
  RefPtr<Layout> music, sounds;      // +4916
  RefPtr<Layout> unused_4924;
  RefPtr<Layout> switches[SaveData::kSwitches];  // +4928
};
GUEST_SIZE(OptionsScreen, 4944);

}  // namespace tavrin
