#pragma once

#include "game/frontend/screen_base.h"

// What the files of this room do for each other.
namespace tavrin {

// Makes a screen current on top of its parent. What could be opened again by going forward is left.
void PushChildScreen(ScreenBase* parent, RefPtr<ScreenBase> child);
void ReplaceCurrentChildScreen(ScreenBase* parent, RefPtr<ScreenBase> child);
// Whether a shown screen, or one that fades out, has it open or is it.
bool IsScreenOpen(const ScreenBase* screen);
// For screens that are no children of a parent any more: those that nothing has open leave, and
// aren't updated any longer.
void LeaveScreens(ScreenBase* parent, Vector<RefPtr<ScreenBase>> screens);
// Whether an earlier child is the same screen.
bool IsRepeatedChild(const ScreenBase* screen, uint32_t index);

// Switches the tuning values of the screen that the player sees on, and off those that only the one
// before has. There may be none before.
void SwitchScreenTuningValues(ScreenBase* screen, ScreenBase* before);

// Whether the way back may lead to the last of the screens that cover each other.
bool GetTopChildReturnFlag(ScreenBase* screen);

void ScreenHandleInput(ScreenBase* screen);
// Whether the player may steer the screen with this pad.
bool TakesPad(const ScreenBase* screen, uint32_t pad);

// Where the menus of a screen are drawn: those of a child cover those of its parent.
int32_t GetMenuLayer(const ScreenBase* screen);
// Places menus that are side by side. Once a frame.
void LayoutMenuItems(ScreenBase* screen);
void SelectNextMenuItem(ScreenBase* screen);
void SelectPreviousMenuItem(ScreenBase* screen);

// Reads the screen's file again. For developers.
void ReloadScreenDefinition(ScreenBase* screen, const char* path);

}  // namespace tavrin
