#include "game/ui/menu.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] MenuItem* MenuCurrentItem(Menu*) { return UNBUILT(); }
[[gnu::weak]] void MenuUpdate(Menu*, bool) { UNBUILT(); }
[[gnu::weak]] void MenuSelectItem(Menu*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void SpawnItemActivateObject(MenuItem*) { UNBUILT(); }
[[gnu::weak]] void MenuSetVisible(Menu*, bool) { UNBUILT(); }
[[gnu::weak]] void MenuSetLayer(Menu*, int32_t) { UNBUILT(); }
[[gnu::weak]] void MenuFollowEnterPath(Menu*, float) { UNBUILT(); }
[[gnu::weak]] void MenuFollowLeavePath(Menu*, float) { UNBUILT(); }

}  // namespace tavrin
