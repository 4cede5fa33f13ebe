#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

// The screen that was shown last, and the one of it and its child that has the controller: that one
// follows once a frame.
RefPtr<ScreenBase> GetShownScreen();
RefPtr<ScreenBase> GetActiveScreen();

// Main thread, once a frame.
void ScreenManagerUpdate();
// Passes what the system has told on to the shown screen.
void NotifyShownScreen(uint32_t id, uint32_t parameter);

RefPtr<ScreenBase> GetOrCreateScreenByName(const char* name);
void ShowScreen(RefPtr<ScreenBase> screen, uint32_t parameter);
void ShowScreenByName(const char* name, uint32_t parameter);
void OpenChildScreenByName(RefPtr<ScreenBase> parent, const char* name, uint32_t parameter);

}  // namespace tavrin
