#pragma once

#include "game/screens/play/play_scene.h"
#include "game/screens/play/versus_screen.h"

// What the files of the screen for two players share.
namespace tavrin {

inline bool HasPlayers(const VersusScreen* screen) {
  return screen->users[0] != -1 && screen->users[1] != -1;
}

void VersusSetState(VersusScreen* screen, PlayState state);

// Prepares a match, unless one is being played. Before the first match, the scene may still have to
// be loaded.
void VersusSetUp(VersusScreen* screen);
void PlaceBoards(VersusScreen* screen);

void VersusPlayingStep(VersusScreen* screen, uint32_t frame);
void ShowScores(VersusScreen* screen);
// Shows the level and applies it to both boards.
void ApplyLevel(VersusScreen* screen);

// Results.
void VersusRefreshStatsList(VersusScreen* screen);
void VersusResultsStep(VersusScreen* screen);
void HideVersusResults(VersusScreen* screen);
// Fades the texts of both boards, from 0 (shown) to 1 (hidden).
void VersusSetBoardsFade(VersusScreen* screen, float fade);

void VersusSetSceneShown(VersusScreen* screen, bool shown);

// Functions of the virtual table that are in other files.
void VersusOnEnter(VersusScreen* screen);
void VersusOnLeave(VersusScreen* screen);
void VersusOnKey(VersusScreen* screen, uint32_t key, uint32_t flags);
void VersusTransitionOut(VersusScreen* screen, float progress);
void VersusOnCovered(VersusScreen* screen);
void VersusOnUncovered(VersusScreen* screen);
void VersusOnNotification(VersusScreen* screen, uint32_t id, uint32_t parameter);
void VersusOnSignInChanged(VersusScreen* screen);
void VersusPause(VersusScreen* screen);
void VersusOnCommand(VersusScreen* screen, const char* command);

}  // namespace tavrin
