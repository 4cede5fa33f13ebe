#pragma once

#include "game/online/session_manager.h"

// What the files of the session share.
namespace tavrin {

// Joins the session that a player was invited to. The present one must have been left.
void JoinRequestedSession(SessionManager* manager);

// The notice that tells why a match can't be joined or go on.
const char* GetMatchNotice(bool match_is_gone);

// Messages of a member of the session.
void OnSessionData(SessionEvents* events, console::SessionMember* from, console::SessionMember* to,
                   uint32_t flags, const void* data, uint32_t size);

// Notes for each member that a match is over.
void CountFinishedMatch(SessionManager* manager);

}  // namespace tavrin
