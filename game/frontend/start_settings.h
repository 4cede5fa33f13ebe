#pragma once

namespace tavrin {

// Read the game's settings and its configuration from their files, if these exist.
void LoadSettingsFile();
void LoadGameConfig();
// Reads them again when a file has changed since the last call. For developers.
void ReloadSettingsIfChanged();
void ReloadGameConfigIfChanged();

// Loads the definitions that the configuration names.
void ResolveGameConfigDefinitions();

// Loads each file of a folder: menus, panels and texts. Without `load_now` they are loaded in the
// background.
void PreloadMenus(const char* folder, bool load_now);
void PreloadPanels(const char* folder, bool load_now);
void PreloadStringTables(const char* folder, bool load_now);

}  // namespace tavrin
