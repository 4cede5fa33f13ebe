#pragma once

#include "game/frontend/screen_base.h"

// Functions that the files of this room share.
namespace tavrin {

// Makes a screen current on top of its parent. Closes those that "forward" could have opened again.
void PushChildScreen(ScreenBase* parent, RefPtr<ScreenBase> child);
void ReplaceCurrentChildScreen(ScreenBase* parent, RefPtr<ScreenBase> child);
// Switches a screen on or off with the children that cover it. Without one, nothing happens.
void SetScreenActive(ScreenBase* screen, bool active);
// Whether a screen that is shown or fades out is this one, or has it open.
bool IsScreenOpen(const ScreenBase* screen);
// For former children of a parent: those that no other screen has open leave, and aren't updated
// any more.
void LeaveScreens(ScreenBase* parent, Vector<RefPtr<ScreenBase>> screens);
// Whether an earlier child is the same screen.
bool IsRepeatedChild(const ScreenBase* screen, uint32_t index);

// Switches on the tuning values of the screen that the player sees, and off those that only the one
// before has, if there was one.
void SwitchScreenTuningValues(ScreenBase* screen, ScreenBase* before);

// Whether "back" may lead to the topmost of the screens that cover each other.
bool MayReturnTo(ScreenBase* screen);

void ScreenHandleInput(ScreenBase* screen);
// Whether the player may steer the screen with this pad.
bool TakesPad(const ScreenBase* screen, uint32_t pad);

// Where the menus of a screen are drawn: those of a child cover those of its parent.
int32_t GetMenuLayer(const ScreenBase* screen);
// Places menus that are side by side. Once a frame.
void PlaceMenus(ScreenBase* screen);
// Hides them, except those that the next page also has.
void HideMenus(ScreenBase* screen);
void SelectNextMenu(ScreenBase* screen);
void SelectPreviousMenu(ScreenBase* screen);

// Reads the screen's file again. For developers.
void ReloadScreenDefinition(ScreenBase* screen, const char* path);

}  // namespace tavrin
