#include "console/session.h"

#include <atomic>

#include "console/user.h"

namespace console {
namespace {

using guest::Be;
using guest::Fn;
using guest::Ptr;

constinit std::atomic<bool> engine_exists{false};

// What most slots do while there is no service. They answer 0, null or no.
template <class R = uint32_t, class... A>
R Nothing(void*, A...) {
  return R();
}
// What would begin a match.
template <class... A>
int32_t Refuse(void*, A...) {
  return kFailed;
}

void Search(SessionEngine*, uint32_t, uint32_t, uint32_t, uint32_t, uint32_t, const PropertyRecord*,
            uint32_t, const ContextRecord*, Ptr<SessionQuery>* query) {
  *query = new SessionQuery;
}
uint32_t GetQueryStatus(SessionQuery*) { return SessionQuery::kFinished; }

GUEST_TABLE(SessionMember, 0, {0, Fn<Nothing<uint64_t>>}, {5, Fn<Nothing<const WideUnit*>>},
            {9, Fn<Nothing<>>}, {12, Fn<Nothing<>>}, {14, Fn<Nothing<>>}, {15, Fn<Nothing<>>},
            {18, Fn<Nothing<uint32_t, bool>>},
            {19, Fn<Nothing<uint32_t, SessionMember*, const void*, uint32_t, uint32_t>>},
            {22, Fn<Nothing<uint32_t, uint32_t, const StatsWriteView*>>});

GUEST_TABLE(SessionQuery, 0, {1, Fn<GetQueryStatus>}, {5, Fn<Nothing<>>},
            {6, Fn<Nothing<SearchResultRecord*, uint32_t>>},
            {7, Fn<Nothing<ConnectionQuality*, uint32_t>>});

GUEST_TABLE(SessionEngine, 0, {1, Fn<Nothing<>>},
            {2, Fn<Refuse<uint32_t, uint32_t, uint32_t, uint32_t, uint32_t, const PropertyRecord*,
                          uint32_t, const ContextRecord*>>},
            {3, Fn<Refuse<uint32_t, uint32_t, const SearchResultRecord*>>},
            {4, Fn<Refuse<uint32_t, uint32_t, const SessionDescription*>>},
            {5, Fn<Nothing<uint32_t, uint32_t>>}, {6, Fn<Nothing<>>}, {7, Fn<Refuse<>>},
            {8, Fn<Nothing<>>}, {9, Fn<Search>}, {10, Fn<Nothing<>>}, {11, Fn<Nothing<>>},
            {12, Fn<Nothing<>>}, {13, Fn<Nothing<>>}, {14, Fn<Nothing<SessionMember*, uint32_t>>},
            {15, Fn<Nothing<SessionMember*, uint64_t>>},
            {16, Fn<Nothing<SessionMember*, uint32_t>>}, {17, Fn<Nothing<>>}, {18, Fn<Nothing<>>},
            {19, Fn<Nothing<>>}, {20, Fn<Nothing<>>}, {21, Fn<Nothing<>>},
            {22, Fn<Nothing<const ContextRecord*, uint32_t>>},
            {23, Fn<Nothing<uint32_t, const PropertyRecord*>>},
            {24, Fn<Nothing<const PropertyRecord*, uint32_t>>}, {25, Fn<Nothing<>>},
            {26, Fn<Nothing<>>}, {27, Fn<Nothing<>>}, {28, Fn<Nothing<>>},
            {29, Fn<Refuse<uint32_t, Be<uint32_t>*, Be<uint32_t>*>>},
            {30, Fn<Nothing<uint32_t, uint32_t, const Be<uint32_t>*, uint32_t>>});

}  // namespace

SessionEngine::~SessionEngine() { engine_exists = false; }

int32_t CreateSessionEngine(uint32_t, void* sink, Ptr<SessionEngine>* engine) {
  *engine = nullptr;
  if (engine_exists.exchange(true)) return kEngineExists;
  *engine = new SessionEngine(sink);
  if (*engine) return 0;
  engine_exists = false;
  return kOutOfMemory;
}

Status CreateContactEnumerator(uint32_t user, uint32_t, uint32_t, Be<uint32_t>*, Be<Handle>*) {
  const Status status = CheckUser(user);
  return status ? status : kNoMoreFiles;
}

}  // namespace console
