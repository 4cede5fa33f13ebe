#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

// The screens that others lead back to: the page before anybody plays, and the first menu.
inline constexpr title::Text kStartScreen{0x82000FA8}, kMainScreen{0x820031D8};
// Pages, notices and questions that more than one place opens.
inline constexpr title::Text kOnlineScreen{0x820031F4}, kMatchMenuScreen{0x82004DB8},
    kLobbyScreen{0x8200F7E8}, kRecordingsScreen{0x8200143C}, kPauseScreen{0x82005A7C};
inline constexpr title::Text kOnlineErrorScreen{0x82003D78}, kOfflineScreen{0x82007AD0},
    kSignedOutScreen{0x82005878}, kLastPlayerScreen{0x820039C4};
inline constexpr title::Text kDeviceScreen{0x82007C18};  // where to save
inline constexpr title::Text kOfferScreen{0x820128A8};   // whether to keep a game's results
inline constexpr title::Text kTestScreen{0x82005A60};    // for developers

// The screen that was shown last, and the active one: that screen or its child, brought up to date
// once a frame.
RefPtr<ScreenBase> GetShownScreen();
RefPtr<ScreenBase> GetActiveScreen();
// Also those that were shown before and haven't faded out yet.
const Vector<RefPtr<ScreenBase>>& GetShownScreens();
// Whether the way back leads from one screen to another.
bool IsInReturnChain(ScreenBase* screen, RefPtr<ScreenBase> target);

// Main thread, once a frame.
void ScreenManagerUpdate();
// Whether another screen was chosen since then. Its menus get their places in the next update.
bool IsScreenChanging();
// Passes a notification of the system on to the shown screen.
void NotifyShownScreen(uint32_t id, uint32_t parameter);

// Screens are known by their files. The second always makes a new one, which can't be found by its
// name. Both return null when there is no such file, or no such class.
RefPtr<ScreenBase> GetOrCreateScreenByName(const char* name);
RefPtr<ScreenBase> CreateScreenByName(const char* name);

// These wait until everything on the screen is loaded. ShowScreen refuses a screen that needs a
// player who isn't there; the system or another screen then says why. The parameter is for the
// screen itself, such as the puzzle to play.
void ShowScreen(RefPtr<ScreenBase> screen, uint32_t parameter = 0);
void ShowScreenByName(const char* name, uint32_t parameter = 0);
// Leaves a game for the first menu. No way leads back to it.
void QuitToMainMenu(ScreenBase* game);
// Opens a notice on the shown screen, which then no longer leads back to the one before.
void OpenNotice(const char* name);

// Whether a player is signed in, for screens that need one. Otherwise the system asks for one.
bool RequireSignedInUser();

// Does what buttons and menus ask for: shows a screen, or runs one of a few commands.
void RunScreenCommand(uint32_t pad, const char* name, uint32_t parameter);

}  // namespace tavrin
