#pragma once

#include "game/core/pointer_set.h"
#include "game/engine/named_object_base.h"
#include "guest/lock.h"

namespace tavrin {

struct DisplayPanel;

// The panels that are kept up to date.
struct DisplayPanelList {
  guest::CriticalSection lock;          // taken before that of a panel
  PointerSet<DisplayPanel> panels;      // +28
};
GUEST_SIZE(DisplayPanelList, 44);

inline constexpr title::Global<DisplayPanelList> kDisplayPanels{0x82703034};

void DisplayPanelListAdd(RefPtr<DisplayPanel> panel);
void DisplayPanelListRemove(RefPtr<DisplayPanel> panel);
// Updates all panels, and drops those that nobody else holds.
void UpdateDisplayPanels();

// Does that as often as its frame worker runs.
struct DisplayUpdateService : Extends<DisplayUpdateService, NamedObjectBase> {};
GUEST_SIZE(DisplayUpdateService, 136);

RefPtr<NamedObject> CreateDisplayUpdateService();

}  // namespace tavrin
