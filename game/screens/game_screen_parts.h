#pragma once

#include "game/screens/game_screen.h"
#include "game/screens/play_scene.h"

// What the files of the play screen share with each other.
namespace tavrin {

struct HandGoal;

// Set while the results are those of a game that no other has beaten.
inline constexpr char kBestGameValue[] = "is_best_game";

// Themes. The first of a game is bound when the game is set up.
void GameScreenBindTheme(GameScreen* screen);
void GameScreenNextTheme(GameScreen* screen);
// The theme at this place of the sequence.
void GameScreenShowTheme(GameScreen* screen, uint32_t number);
// Notes them in the recording of the game.
void GameScreenRecordThemes(GameScreen* screen);
// Once a frame: the change from one theme to the next, behind the curtain.
void GameScreenUpdateTheme(GameScreen* screen);
void GameScreenApplyLights(GameScreen* screen);

// Lets the cards burst away at the end. Answers whether they have.
bool GameScreenClearBoard(GameScreen* screen);

// Puzzles: starts the next one or the one before, or shows that it isn't open yet.
void GameScreenNextPuzzle(GameScreen* screen);
void GameScreenPreviousPuzzle(GameScreen* screen);

// The table of the results.
void GameScreenSetUpView(GameScreen* screen);
void GameScreenFillStatsTable(GameScreen* screen);

void HideResults(GameScreen* screen);
// Lets the player's stick move it.
// What panels say of the buttons: those of a player, or of whoever watches a recording.
void ShowSigns(bool watching);
void GameScreenScrollStats(GameScreen* screen);

void GameScreenPause(GameScreen* screen);
void GameScreenProgressStep(GameScreen* screen);
// Sample hands, for developers.
void ShowIdleHand(GameScreen* screen);

// Functions of other slots.
void GameScreenOnKeyDown(GameScreen* screen, uint32_t key, uint32_t flags);
void GameScreenOnCovered(GameScreen* screen);
void GameScreenOnUncovered(GameScreen* screen);
void GameScreenRequestPause(GameScreen* screen);
void GameScreenOnStateChanged(GameScreen* screen, PlayState now);
void GameScreenOnNotification(GameScreen* screen, uint32_t id, uint32_t parameter);
void GameScreenPostResults(GameScreen* screen);
void GameScreenOfferResults(GameScreen* screen);

}  // namespace tavrin
