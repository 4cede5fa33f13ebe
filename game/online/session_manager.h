#pragma once

#include "game/engine/named_object_base.h"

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

RefPtr<NamedObject> CreateSessionManager();

}  // namespace tavrin
