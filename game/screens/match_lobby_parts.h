#pragma once

#include "game/screens/match_lobby_screen.h"

// What the files of the lobby share with each other.
namespace tavrin {

void MatchLobbyHandleInput(MatchLobbyScreen* screen);
// Whether two players or more are there, and all are ready. With the session's lock held.
bool MatchLobbyCanStart(MatchLobbyScreen* screen);
void MatchLobbyLeaveSession(MatchLobbyScreen* screen);
// Shows who is there. Once a frame.
void MatchLobbyBuildRows(MatchLobbyScreen* screen);
void MatchLobbyOnCommand(MatchLobbyScreen* screen, const char* command);

}  // namespace tavrin
