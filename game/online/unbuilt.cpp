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
[[gnu::weak]] RefPtr<NamedObject> CreateLeaderboardPublisher() { return UNBUILT(); }
[[gnu::weak]] void RequestPublication(LeaderboardPublisher*) { UNBUILT(); }
[[gnu::weak]] StatsReader::~StatsReader() { UNBUILT(); }
[[gnu::weak]] void LeaderboardEnumerate(StatsReader*, uint32_t, uint32_t) { UNBUILT(); }
[[gnu::weak]] void StatsReaderReadOwnStats(StatsReader*) { UNBUILT(); }
[[gnu::weak]] uint32_t StatsReaderRowCount(const StatsReader*) { return UNBUILT(); }

}  // namespace tavrin
