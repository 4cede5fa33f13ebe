#pragma once

#include "game/screens/play/game_screen.h"
#include "game/screens/play/play_scene.h"

// What the files of the play screen share.
namespace tavrin {

struct HandGoal;

// A tuning value that is 1 while the results of the player's best game are shown.
inline constexpr char kBestGameValue[] = "is_best_game";

// Themes. GameScreenBindTheme prepares the first one when the game is set up.
void GameScreenBindTheme(GameScreen* screen);
void GameScreenNextTheme(GameScreen* screen);
// Shows the theme with this index in the sequence.
void GameScreenShowTheme(GameScreen* screen, uint32_t number);
// Notes the game's themes in its recording.
void GameScreenRecordThemes(GameScreen* screen);
// Called once a frame: changes from one theme to the next, behind the curtain.
void GameScreenUpdateTheme(GameScreen* screen);
void GameScreenApplyLights(GameScreen* screen);

// Starts the next puzzle, or shows the list of puzzles if that one is still locked.
void GameScreenNextPuzzle(GameScreen* screen);

// The table of the results.
void GameScreenFillStatsTable(GameScreen* screen);

void HideResults(GameScreen* screen);
// Lets the player scroll it.
void GameScreenScrollStats(GameScreen* screen);

// What the panels say about the buttons: for a player, or for anyone who watches a recording.
void ShowSigns(bool watching);

void GameScreenPause(GameScreen* screen);
void GameScreenProgressStep(GameScreen* screen);
// Sample hands, for developers.
void ShowIdleHand(GameScreen* screen);

// Functions of the virtual table that are in other files.
void GameScreenOnKeyDown(GameScreen* screen, uint32_t key, uint32_t flags);
void GameScreenOnCovered(GameScreen* screen);
void GameScreenOnUncovered(GameScreen* screen);
void GameScreenRequestPause(GameScreen* screen);
void GameScreenOnStateChanged(GameScreen* screen, PlayState now);
void GameScreenOnNotification(GameScreen* screen, uint32_t id, uint32_t parameter);
void GameScreenPostResults(GameScreen* screen);
void GameScreenOfferResults(GameScreen* screen);

}  // namespace tavrin
