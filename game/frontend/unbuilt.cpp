#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] ScreenBase* GetCurrentChildOrSelf(ScreenBase*) { return UNBUILT(); }
[[gnu::weak]] void ScreenFadeStep(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] RefPtr<ScreenBase> GetOrCreateScreenByName(const char*) { return UNBUILT(); }
[[gnu::weak]] void ShowScreen(RefPtr<ScreenBase>, uint32_t) { UNBUILT(); }
[[gnu::weak]] void ShowScreenByName(const char*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void OpenChildScreenByName(RefPtr<ScreenBase>, const char*, uint32_t) { UNBUILT(); }

[[gnu::weak]] void LoadSettingsFile() { UNBUILT(); }
[[gnu::weak]] void LoadGameConfig() { UNBUILT(); }
[[gnu::weak]] void ReloadSettingsIfChanged() { UNBUILT(); }
[[gnu::weak]] void ReloadGameConfigIfChanged() { UNBUILT(); }
[[gnu::weak]] void ResolveGameConfigDefinitions() { UNBUILT(); }
[[gnu::weak]] RefPtr<Definition> FindConfigDefinitionByNumber(uint32_t) { return UNBUILT(); }
[[gnu::weak]] void PreloadMenus(const char*, bool) { UNBUILT(); }
[[gnu::weak]] void PreloadPanels(const char*, bool) { UNBUILT(); }
[[gnu::weak]] void PreloadStringTables(const char*, bool) { UNBUILT(); }

}  // namespace tavrin
