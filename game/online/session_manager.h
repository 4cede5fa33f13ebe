#pragma once

#include "game/engine/named_object_base.h"

namespace console {
struct StatsWriteView;
}

namespace tavrin {

// The online session. Only what the main function calls has a name yet.
struct SessionManager : Extends<SessionManager, NamedObjectBase> {
  static constexpr Slot<6, void()> kLeave{};

  Be<uint32_t> unused_136[108];

  void Leave() { Virtual(kLeave); }
};
GUEST_SIZE(SessionManager, 568);

// Opens the online service of a kind in place of the one that is open.
bool SessionManagerReopen(SessionManager* manager, uint32_t kind);

// A session for results: make it, start it, write, end it.
bool SessionCreateForStats(SessionManager* manager, uint32_t user, uint32_t flags,
                           uint32_t public_places, uint32_t private_places);
bool SessionStart(SessionManager* manager, uint32_t flags);
void SessionWriteStats(SessionManager* manager, uint32_t user, uint32_t count,
                       const console::StatsWriteView* views);
void SessionEnd(SessionManager* manager);

RefPtr<NamedObject> CreateSessionManager();

}  // namespace tavrin
