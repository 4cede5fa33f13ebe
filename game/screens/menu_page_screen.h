#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

// A page of menus, which a player who comes back finds as it was left. Menus side by side keep
// their places; those that the player isn't in are smaller and fainter.
struct MenuPageScreen : Extends<MenuPageScreen, ScreenBase> {};
GUEST_SIZE(MenuPageScreen, 4896);

}  // namespace tavrin
