#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

// A page whose menus stand side by side and keep their places. Menus that the player isn't in are
// smaller and fainter.
struct SideMenusScreen : Extends<SideMenusScreen, ScreenBase> {};
GUEST_SIZE(SideMenusScreen, 4896);

}  // namespace tavrin
