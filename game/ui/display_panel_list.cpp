#include "game/ui/display_panel_list.h"

#include <mutex>

#include "game/core/globals.h"
#include "game/ui/display_panel.h"

namespace tavrin {
namespace {

void DisplayUpdateServiceRun(DisplayUpdateService*, uint32_t) { UpdateDisplayPanels(); }

}  // namespace

void DisplayPanelListAdd(RefPtr<DisplayPanel> panel) {
  std::scoped_lock guard(kDisplayPanels->lock);
  if (panel) PtrSetInsert(&kDisplayPanels->panels, panel.get());
}

void DisplayPanelListRemove(RefPtr<DisplayPanel> panel) {
  std::scoped_lock guard(kDisplayPanels->lock);
  PtrSetErase(&kDisplayPanels->panels, panel.get());
}

void UpdateDisplayPanels() {
  std::scoped_lock guard(kDisplayPanels->lock);
  auto& panels = kDisplayPanels->panels;
  for (uint32_t i = 0; i < panels.size();) {
    if (panels[i]->reference_count == 1) {
      panels.erase(panels.begin() + i);
    } else {
      panels[i]->Update();
      ++i;
    }
  }
}

RefPtr<NamedObject> CreateDisplayUpdateService() { return new DisplayUpdateService; }

RELEASE_AT_END(ResetGlobal(kDisplayPanels));
GUEST_FUNCTION(0x821E9758, UpdateDisplayPanels);
GUEST_FUNCTION(0x8216C9F8, CreateDisplayUpdateService);
GUEST_FUNCTION(0x8216C990, DisplayUpdateServiceRun);
GUEST_ALIAS(0x8216C9A0, DisplayUpdateServiceDelete, guest::Delete<DisplayUpdateService>);
GUEST_ALIAS(0x8216C998, DisplayUpdateServiceDeleteThunk, DeleteByName);
GUEST_TABLE(DisplayUpdateService, guest::TablePlaces(0x82016D00, 0x82030998),
            {kUpdate, Fn<DisplayUpdateServiceRun>});

}  // namespace tavrin
