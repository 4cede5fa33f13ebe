#pragma once

#include "game/online/session_manager.h"

// What the files of the session share with each other.
namespace tavrin {

struct ScreenBase;

// Goes to the session that a player was invited to. The present one is left already.
void JoinRequestedSession(SessionManager* manager);

// Why a match can't be entered, on top of the screen.
void ShowMatchError(ScreenBase* screen, bool match_is_gone);

// Messages of a member of the session.
void OnSessionData(SessionEvents* events, console::SessionMember* from, console::SessionMember* to,
                   uint32_t flags, const void* data, uint32_t size);

// Once a match is over.
void CountSlotMembers(SessionManager* manager);

}  // namespace tavrin
