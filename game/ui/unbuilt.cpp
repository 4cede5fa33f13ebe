#include "game/ui/display_panel.h"
#include "game/ui/display_panel_list.h"
#include "game/ui/item_list.h"
#include "game/ui/layout.h"
#include "game/ui/menu.h"
#include "game/ui/text_grid.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] Layout::~Layout() { UNBUILT(); }
[[gnu::weak]] ItemList::~ItemList() { UNBUILT(); }
[[gnu::weak]] DisplayPanel::~DisplayPanel() { UNBUILT(); }
[[gnu::weak]] void LayoutLoadFile(Layout*, const char*) { UNBUILT(); }
[[gnu::weak]] void LayoutInstantiateFrom(Layout*, RefPtr<Layout>) { UNBUILT(); }
[[gnu::weak]] void LayoutClear(Layout*) { UNBUILT(); }
[[gnu::weak]] void LayoutSetRowTextByKey(Layout*, int32_t, const char*) { UNBUILT(); }
[[gnu::weak]] void LayoutSetRowTextWide(Layout*, int32_t, const WideUnit*) { UNBUILT(); }
[[gnu::weak]] void LayoutSetRowNumber(Layout*, int32_t, int32_t) { UNBUILT(); }
[[gnu::weak]] void LayoutSetRowVisible(Layout*, int32_t, bool) { UNBUILT(); }
[[gnu::weak]] void LayoutSetRowPulse(Layout*, int32_t, bool) { UNBUILT(); }
[[gnu::weak]] void LayoutSetRowColour(Layout*, int32_t, Colour) { UNBUILT(); }
[[gnu::weak]] Colour LayoutGetRowColour(Layout*, int32_t) { return UNBUILT(); }
[[gnu::weak]] WideUnit* LayoutGetRowTextBuffer(Layout*, int32_t) { return UNBUILT(); }
[[gnu::weak]] RefPtr<TextElement> LayoutGetRowElement(Layout*, int32_t) { return UNBUILT(); }
[[gnu::weak]] void LayoutSetGroupTint(Layout*, int32_t, Colour) { UNBUILT(); }
[[gnu::weak]] void LayoutSetGroupElementVisible(Layout*, int32_t, bool) { UNBUILT(); }
[[gnu::weak]] void LayoutSetGroupTexture(Layout*, int32_t, RefPtr<Texture>) { UNBUILT(); }
[[gnu::weak]] RefPtr<Carousel> LayoutGetEntryElement(Layout*, int32_t) { return UNBUILT(); }
[[gnu::weak]] void LayoutEntryCarouselNext(Layout*, int32_t) { UNBUILT(); }
[[gnu::weak]] void LayoutEntryCarouselPrevious(Layout*, int32_t) { UNBUILT(); }
[[gnu::weak]] void SetItemsShown(ItemList*, bool) { UNBUILT(); }
[[gnu::weak]] bool GetItemsShown(const ItemList*) { return UNBUILT(); }
[[gnu::weak]] void SetListFlag(ItemList*, bool) { UNBUILT(); }
[[gnu::weak]] void UpdateItemList(ItemList*) { UNBUILT(); }
[[gnu::weak]] void SetListAnimation(ItemList*, const char*) { UNBUILT(); }
[[gnu::weak]] void SetItemAnimation(ItemRecord*, const char*) { UNBUILT(); }
[[gnu::weak]] bool IsItemListReady(ItemList*) { return UNBUILT(); }
[[gnu::weak]] void ApplyShaderSlots(ItemList*) { UNBUILT(); }
[[gnu::weak]] void RegisterListObjects(ItemList*) { UNBUILT(); }
[[gnu::weak]] void ReleasePlacedObjects(ItemList*) { UNBUILT(); }
[[gnu::weak]] void RespawnPlacedObjects(ItemList*) { UNBUILT(); }
[[gnu::weak]] void ListItemAt(DisplayPanel*, uint32_t, const char*) { UNBUILT(); }
[[gnu::weak]] void ListItemSetNumber(DisplayPanel*, uint32_t, int32_t) { UNBUILT(); }
[[gnu::weak]] void DisplayPanelSetShown(DisplayPanel*, bool) { UNBUILT(); }
[[gnu::weak]] void DisplayPanelSetScale(DisplayPanel*, float) { UNBUILT(); }
[[gnu::weak]] void DisplayPanelUpdate(DisplayPanel*) { UNBUILT(); }
[[gnu::weak]] void DisplayPanelListAdd(RefPtr<DisplayPanel>) { UNBUILT(); }
[[gnu::weak]] void DisplayPanelListRemove(RefPtr<DisplayPanel>) { UNBUILT(); }
[[gnu::weak]] void UpdateDisplayPanels() { UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateDisplayUpdateService() { return UNBUILT(); }
[[gnu::weak]] void TextGridBuild(TextGrid*, uint32_t, uint32_t) { UNBUILT(); }
[[gnu::weak]] void TextGridSetShownColumns(TextGrid*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void TextGridSetScroll(TextGrid*, double) { UNBUILT(); }
[[gnu::weak]] void TextGridSetRowLabelByKey(TextGrid*, uint32_t, const char*) { UNBUILT(); }
[[gnu::weak]] void TextGridSetRowFormat(TextGrid*, uint32_t, const TextGridRowFormat*) {
  UNBUILT();
}
[[gnu::weak]] void TextGridSetCell(TextGrid*, uint32_t, uint32_t, uint32_t) { UNBUILT(); }
[[gnu::weak]] void TextGridClearCells(TextGrid*) { UNBUILT(); }
[[gnu::weak]] void TextGridSetColumnHeader(TextGrid*, uint32_t, const char*) { UNBUILT(); }

[[gnu::weak]] MenuItem* MenuCurrentItem(Menu*) { return UNBUILT(); }
[[gnu::weak]] void MenuUpdate(Menu*, bool) { UNBUILT(); }
[[gnu::weak]] void MenuSelectItem(Menu*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void SpawnItemActivateObject(MenuItem*) { UNBUILT(); }
[[gnu::weak]] void MenuSetVisible(Menu*, bool) { UNBUILT(); }
[[gnu::weak]] void MenuSetLayer(Menu*, int32_t) { UNBUILT(); }
[[gnu::weak]] void MenuFollowEnterPath(Menu*, float) { UNBUILT(); }
[[gnu::weak]] void MenuFollowLeavePath(Menu*, float) { UNBUILT(); }

}  // namespace tavrin
