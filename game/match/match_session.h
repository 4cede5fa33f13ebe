#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

struct EventListener;
struct MatchSession;

RefPtr<NamedObject> CreateMatchSession();

// Takes what a board has to tell the other players.
EventListener* MatchSessionListener(MatchSession* match);
// Shows or hides the panels of the players.
void MatchSessionSetVisible(MatchSession* match, bool visible);

}  // namespace tavrin
