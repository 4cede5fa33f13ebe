#include "game/online/session_manager.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] bool SessionManagerReopen(SessionManager*, uint32_t) { return UNBUILT(); }
[[gnu::weak]] bool SessionCreateForStats(SessionManager*, uint32_t, uint32_t, uint32_t, uint32_t) {
  return UNBUILT();
}
[[gnu::weak]] bool SessionStart(SessionManager*, uint32_t) { return UNBUILT(); }
[[gnu::weak]] void SessionWriteStats(SessionManager*, uint32_t, uint32_t,
                                     const console::StatsWriteView*) {
  UNBUILT();
}
[[gnu::weak]] void SessionEnd(SessionManager*) { UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateSessionManager() { return UNBUILT(); }

}  // namespace tavrin
