#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void SetUpScreenCamera(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] void ScreenBaseUpdate(ScreenBase*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void OnScreenEntered(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] void ScreenBaseOnLeave(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] void ScreenOnKey(ScreenBase*, uint32_t, uint32_t) { UNBUILT(); }
[[gnu::weak]] void ApplyMenuTransitionIn(ScreenBase*, float) { UNBUILT(); }
[[gnu::weak]] void ApplyMenuTransition(ScreenBase*, float) { UNBUILT(); }
[[gnu::weak]] void UpdateScreenPresence(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] bool IsActiveScreen(ScreenBase*) { return UNBUILT(); }
[[gnu::weak]] void SetScreenActive(ScreenBase*, bool) { UNBUILT(); }
[[gnu::weak]] bool IsScreenReady(ScreenBase*) { return UNBUILT(); }
[[gnu::weak]] ScreenBase* GetCurrentChildOrSelf(ScreenBase*) { return UNBUILT(); }
[[gnu::weak]] void ScreenFadeStep(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] void InstallScreenContext(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] void ClearScreenContext() { UNBUILT(); }
[[gnu::weak]] void UpdateStickCamera(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] void SetScreenItemList(ScreenBase*, const char*) { UNBUILT(); }
[[gnu::weak]] void SetScreenSoundGroup(ScreenBase*, const char*) { UNBUILT(); }

[[gnu::weak]] RefPtr<ScreenBase> GetOrCreateScreenByName(const char*) { return UNBUILT(); }
[[gnu::weak]] RefPtr<ScreenBase> CreateScreenByName(const char*) { return UNBUILT(); }
[[gnu::weak]] void ShowScreen(RefPtr<ScreenBase>, uint32_t) { UNBUILT(); }
[[gnu::weak]] void ShowScreenByName(const char*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void OpenChildScreenByName(ScreenBase*, const char*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void ReplaceChildScreenByName(ScreenBase*, const char*) { UNBUILT(); }
[[gnu::weak]] void PopChildScreen(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] void ForwardChildScreen(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] void CloseChildScreens(ScreenBase*) { UNBUILT(); }
[[gnu::weak]] void RunScreenCommand(uint32_t, const char*, uint32_t) { UNBUILT(); }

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
