#include "game/ui/display_panel_list.h"

#include <algorithm>
#include <mutex>

#include "game/core/globals.h"
#include "game/ui/display_panel.h"

namespace tavrin {
namespace {

RefPtr<DisplayPanel>* FindPlace(const DisplayPanel* panel) {
  const auto& panels = kDisplayPanels->panels;
  return std::lower_bound(
      panels.begin(), panels.end(), panel,
      [](const auto& other, const DisplayPanel* panel) { return other.get() < panel; });
}
bool IsAt(const RefPtr<DisplayPanel>* place, const DisplayPanel* panel) {
  return place != kDisplayPanels->panels.end() && place->get() == panel;
}

void DisplayUpdateServiceRun(DisplayUpdateService*, uint32_t) { UpdateDisplayPanels(); }

}  // namespace

void DisplayPanelListAdd(RefPtr<DisplayPanel> panel) {
  std::scoped_lock lock(kDisplayPanels->lock);
  RefPtr<DisplayPanel>* const place = FindPlace(panel.get());
  if (panel && !IsAt(place, panel.get())) kDisplayPanels->panels.insert(place, std::move(panel));
}

void DisplayPanelListRemove(RefPtr<DisplayPanel> panel) {
  std::scoped_lock lock(kDisplayPanels->lock);
  RefPtr<DisplayPanel>* const place = FindPlace(panel.get());
  if (IsAt(place, panel.get())) kDisplayPanels->panels.erase(place);
}

void UpdateDisplayPanels() {
  std::scoped_lock lock(kDisplayPanels->lock);
  auto& panels = kDisplayPanels->panels;
  for (uint32_t i = 0; i < panels.size();) {
    if (panels[i]->reference_count == 1) {
      panels.erase(panels.begin() + i);
    } else {
      DisplayPanelUpdate(panels[i].get());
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
GUEST_TABLE(DisplayUpdateService, guest::TablePlaces(0x82016D00, 0x82030998),
            {kUpdate, Fn<DisplayUpdateServiceRun>});

}  // namespace tavrin
