#pragma once

#include "game/screens/match/match_lobby_screen.h"

// What the files of the lobby share.
namespace tavrin {

void MatchLobbyHandleInput(MatchLobbyScreen* screen);
// Whether there are at least two players, and all are ready. The session's lock must be held.
bool MatchLobbyCanStart(MatchLobbyScreen* screen);
void MatchLobbyLeaveSession(MatchLobbyScreen* screen);
// Shows who is there. Called once a frame.
void MatchLobbyBuildRows(MatchLobbyScreen* screen);
void MatchLobbyOnCommand(MatchLobbyScreen* screen, const char* command);

}  // namespace tavrin
