#pragma once

#include "game/screens/play_scene.h"
#include "game/screens/versus_screen.h"

// What the files of the screen for two players share with each other.
namespace tavrin {

inline bool HasPlayers(const VersusScreen* screen) {
  return screen->users[0] != -1 && screen->users[1] != -1;
}

void VersusSetState(VersusScreen* screen, VersusState state);

// Makes everything ready for a match, unless one is played. Before the first one, the game may have
// to load what it shows.
void VersusScreenBeginMatch(VersusScreen* screen);
void PlaceBoards(VersusScreen* screen);
void VersusStartMatch(VersusScreen* screen);

void VersusMatchUpdate(VersusScreen* screen, uint32_t frame);
// Gives the level to both boards.
void ApplyLevel(VersusScreen* screen);

// Results.
void VersusRefreshStatsList(VersusScreen* screen);
void VersusIntroStep(VersusScreen* screen);
void HideVersusResults(VersusScreen* screen);
// The texts of both boards, from 0 to 1.
void VersusSetBoardsFade(VersusScreen* screen, float fade);

void VersusSetSceneShown(VersusScreen* screen, bool shown);

// Functions of other slots.
void VersusActivate(VersusScreen* screen);
void VersusDeactivate(VersusScreen* screen);
void VersusKeyDown(VersusScreen* screen, uint32_t key, uint32_t flags);
void VersusFadeStep(VersusScreen* screen, float progress);
void VersusPauseClocks(VersusScreen* screen);
void VersusResume(VersusScreen* screen);
void VersusOnNotification(VersusScreen* screen, uint32_t id, uint32_t parameter);
void VersusCheckPlayersSignedIn(VersusScreen* screen);
void VersusPause(VersusScreen* screen);
void VersusOnCommand(VersusScreen* screen, const char* command);

}  // namespace tavrin
