#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

// A page with menus side by side that keep their places: those that they have while the player is
// in the first one. The others are smaller and fainter.
struct SideMenusScreen : Extends<SideMenusScreen, ScreenBase> {};
GUEST_SIZE(SideMenusScreen, 4896);

}  // namespace tavrin
