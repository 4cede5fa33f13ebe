#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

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
