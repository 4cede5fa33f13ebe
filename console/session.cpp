#include "console/session.h"

#include <atomic>

#include "console/lan_engine.h"
#include "console/user.h"

namespace console {
namespace {

using guest::Be;
using guest::Fn;
using guest::Ptr;

constinit std::atomic<bool> engine_exists{false};

// Most slots do nothing without a service: they return 0, null or false.
template <class R, class... A>
R Nothing(void*, A...) {
  return R();
}
template <int kIndex, class R, class... A>
constexpr guest::FunctionName<&Nothing<R, A...>> Idle(Slot<kIndex, R(A...)>) {
  return {};
}
// Slots that would begin a match.
template <class... A>
int32_t Refuse(void*, A...) {
  return kFailed;
}
template <int kIndex, class... A>
constexpr guest::FunctionName<&Refuse<A...>> Refused(Slot<kIndex, int32_t(A...)>) {
  return {};
}

void SearchNothing(SessionEngine*, uint32_t, uint32_t, uint32_t, uint32_t, uint32_t,
                   const PropertyRecord*, uint32_t, const ContextRecord*,
                   Ptr<SessionQuery>* query) {
  *query = new SessionQuery;
}
uint32_t GetQueryStatus(SessionQuery*) { return SessionQuery::kFinished; }

GUEST_TABLE(SessionMember, 0, {kGetId, Idle(kGetId)}, {kGetName, Idle(kGetName)},
            {kHasSkill, Idle(kHasSkill)}, {kHasFirstMark, Idle(kHasFirstMark)},
            {kHasSecondMark, Idle(kHasSecondMark)}, {kIsReady, Idle(kIsReady)},
            {kSetReady, Idle(kSetReady)}, {kSend, Idle(kSend)}, {kWriteStats, Idle(kWriteStats)});

GUEST_TABLE(SessionQuery, 0, {kGetStatus, Fn<GetQueryStatus>},
            {kGetResultCount, Idle(kGetResultCount)}, {kGetResult, Idle(kGetResult)},
            {kGetQuality, Idle(kGetQuality)});

GUEST_TABLE(SessionEngine, 0, {kHost, Refused(kHost)}, {kJoin, Refused(kJoin)},
            {kJoinDescribed, Refused(kJoinDescribed)}, {kEndMatch, Refused(kEndMatch)},
            {kQuery, Refused(kQuery)}, {kSearch, Fn<SearchNothing>}, {8, Fn<Nothing<uint32_t>>},
            {10, Fn<Nothing<uint32_t>>}, {12, Fn<Nothing<uint32_t>>}, {17, Fn<Nothing<uint32_t>>},
            {18, Fn<Nothing<uint32_t>>}, {21, Fn<Nothing<uint32_t>>}, {25, Fn<Nothing<uint32_t>>},
            {27, Fn<Nothing<uint32_t>>}, {28, Fn<Nothing<uint32_t>>}, {kUpdate, Idle(kUpdate)},
            {kLeave, Idle(kLeave)}, {kStartMatch, Idle(kStartMatch)}, {kIsHost, Idle(kIsHost)},
            {kGetMemberCount, Idle(kGetMemberCount)}, {kGetMember, Idle(kGetMember)},
            {kFindMember, Idle(kFindMember)}, {kGetLocalMember, Idle(kGetLocalMember)},
            {kClearReady, Idle(kClearReady)}, {kIsEveryoneReady, Idle(kIsEveryoneReady)},
            {kGetContext, Idle(kGetContext)}, {kSetProperty, Idle(kSetProperty)},
            {kGetProperty, Idle(kGetProperty)}, {kGetState, Idle(kGetState)},
            {kSetOption, Idle(kSetOption)});

}  // namespace

SessionEngine::~SessionEngine() { engine_exists = false; }

int32_t CreateSessionEngine(uint32_t, SessionEventSink* sink, Ptr<SessionEngine>* engine) {
  *engine = nullptr;
  if (engine_exists.exchange(true)) return kEngineExists;
  *engine = MakeLanEngine(sink);
  if (*engine) return 0;
  engine_exists = false;
  return kOutOfMemory;
}

Status CreateContactEnumerator(uint32_t user, uint32_t, uint32_t, Be<uint32_t>*, Be<Handle>*) {
  const Status status = CheckUser(user);
  return status ? status : kNoMoreFiles;
}

}  // namespace console
