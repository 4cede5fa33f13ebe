#include "game/online/session_manager.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] bool SessionManagerReopen(SessionManager*, uint32_t) { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateSessionManager() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateLeaderboardPublisher() { return UNBUILT(); }
[[gnu::weak]] void RequestPublication(NamedObjectBase*) { UNBUILT(); }

}  // namespace tavrin
