#include <mutex>

#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/online/session_operations.h"
#include "game/profile/picture_cache.h"

// What the engine reports about a session. Each event is also passed on to the session's listener.
namespace tavrin {
namespace {

using console::SessionMember;
using console::SessionState;

constexpr title::Text kSessionStart{0x82024708};

// System errors that the engine can return besides its own.
constexpr int32_t kRequestRefused = static_cast<int32_t>(0x800710E0);
constexpr int32_t kLeft = static_cast<int32_t>(0x80155209);
constexpr int32_t kLoggedOff = static_cast<int32_t>(0x800704DD);

bool IsWaiting(SessionState state) {
  return state == SessionState::kHosting || state == SessionState::kJoining;
}

SessionManager* GetManager(SessionEvents* events) { return static_cast<SessionManager*>(events); }

template <int kIndex, class... A>
void Forward(SessionEvents* events, Slot<kIndex, void(A...)> event,
             std::type_identity_t<A>... arguments) {
  SessionManager* const manager = GetManager(events);
  if (manager->listener) manager->listener->Tell(event, arguments...);
}

// Events that the game only passes on.
template <int kIndex, class... A>
struct ForwardTo {
  static void Event(SessionEvents* events, A... arguments) {
    Forward(events, Slot<kIndex, void(A...)>{}, arguments...);
  }
};
template <int kIndex, class... A>
constexpr guest::FunctionName<&ForwardTo<kIndex, A...>::Event> Forwarded(Slot<kIndex, void(A...)>) {
  return {};
}

void LeaveAfterError(SessionManager* manager, bool match_is_gone) {
  manager->engine->Leave();
  ShowScreenByName(kMatchMenuScreen);
  OpenNotice(GetMatchNotice(match_is_gone));
}

void OnSessionJoinRequest(SessionEvents* events, uint32_t user,
                          const console::SessionDescription* session) {
  SessionManager* const manager = GetManager(events);
  manager->invitation = *session;
  manager->invited_user = user;
  std::unique_lock lock(manager->lock);
  if (manager->engine) {
    if (manager->GetState() == SessionState::kIdle) {
      JoinRequestedSession(manager);
    } else {
      manager->join_requested = true;
      manager->engine->Leave();
    }
  }
  lock.unlock();
  Forward(events, SessionEvents::kOnJoinRequest, user, session);
}

}  // namespace

void OnSessionState(SessionEvents* events, SessionState before, SessionState now, int32_t result) {
  SessionManager* const manager = GetManager(events);
  SetValue(manager->busy_value, IsWaiting(now));
  if (result == kRequestRefused || result == console::kMatchIsGone)
    LeaveAfterError(manager, true);
  else if (result != 0 && result != kLeft && result != kLoggedOff)
    LeaveAfterError(manager, false);
  if (IsWaiting(now))
    for (MemberSlot& slot : manager->members) slot = {};
  if (now == SessionState::kAfterMatch) CountFinishedMatch(manager);
  Forward(events, SessionEvents::kOnState, before, now, result);
}

void OnSessionJoined(SessionEvents* events, SessionMember* member) {
  LoadGamerPicture(member->GetId());
  Forward(events, SessionEvents::kOnJoined, member);
  for (MemberSlot& slot : GetManager(events)->members) {
    if (slot.player != 0u) continue;
    slot = {member->GetId(), 0u};
    return;
  }
}

void OnSessionLeft(SessionEvents* events, SessionMember* member) {
  for (MemberSlot& slot : GetManager(events)->members) {
    if (slot.player != member->GetId()) continue;
    slot = {};
    break;
  }
  Forward(events, SessionEvents::kOnLeft, member);
}

// With a new host, everybody has to say again whether they are ready.
void OnSessionNewHost(SessionEvents* events, SessionMember* host) {
  SessionManager* const manager = GetManager(events);
  if (manager->GetState() == SessionState::kLobby) {
    if (manager->IsHost())
      manager->engine->ClearReady();
    else if (SessionMember* const player = manager->GetLocalMember())
      player->SetReady(false);
    if (const auto shown = GetShownScreen()) shown->OpenChild(kSessionStart);
  }
  Forward(events, SessionEvents::kOnNewHost, host);
}

void OnSessionStatistics(SessionEvents* events, SessionMember* member) {
  Forward(events, SessionEvents::kOnStatistics, member);
}

GUEST_ALIAS(0x821BCB58, OnSessionOperationDone, OnSessionState);
GUEST_ALIAS(0x821BCDD0, OnSessionMemberJoined, OnSessionJoined);
GUEST_ALIAS(0x821BC178, OnSessionMemberLeft, OnSessionLeft);
GUEST_ALIAS(0x821BCEF0, OnSessionStateEvent, OnSessionNewHost);
GUEST_ALIAS(0x821BC228, ForwardSessionEvent, OnSessionStatistics);
GUEST_ALIAS(0x821BC250, ForwardSessionEvent, ForwardTo<6, SessionMember*, uint32_t>::Event);
GUEST_ALIAS(0x821BC2B0, ForwardSessionEvent, ForwardTo<7, uint32_t, uint32_t, uint32_t>::Event);
GUEST_ALIAS(0x821BC2D8, ForwardSessionEvent, ForwardTo<8, uint32_t, uint32_t, uint32_t>::Event);
GUEST_ALIAS(0x821BC300, ForwardSessionEvent, ForwardTo<10, uint32_t, uint32_t, uint32_t>::Event);
GUEST_ALIAS(0x821BC328, ForwardSessionEvent, ForwardTo<11, uint32_t, uint32_t, uint32_t>::Event);
// The same functions in the table of a match.
GUEST_ALIAS(0x821394A0, ForwardSessionEvent, OnSessionData);
GUEST_ALIAS(0x821394A8, ForwardSessionEvent, ForwardTo<6, SessionMember*, uint32_t>::Event);
GUEST_ALIAS(0x821394B0, ForwardSessionEvent, ForwardTo<7, uint32_t, uint32_t, uint32_t>::Event);
GUEST_ALIAS(0x821394B8, ForwardSessionEvent, ForwardTo<8, uint32_t, uint32_t, uint32_t>::Event);
GUEST_ALIAS(0x821394C8, ForwardSessionEvent, ForwardTo<10, uint32_t, uint32_t, uint32_t>::Event);
GUEST_ALIAS(0x821394D0, ForwardSessionEvent, ForwardTo<11, uint32_t, uint32_t, uint32_t>::Event);
GUEST_TABLE(SessionEvents, 0x82024884, {kOnState, Fn<OnSessionState>},
            {kOnJoined, Fn<OnSessionJoined>}, {kOnLeft, Fn<OnSessionLeft>},
            {kOnNewHost, Fn<OnSessionNewHost>}, {kOnData, Fn<OnSessionData>},
            {kOnStatistics, Fn<OnSessionStatistics>}, {kUnknown6, Forwarded(kUnknown6)},
            {kUnknown7, Forwarded(kUnknown7)}, {kUnknown8, Forwarded(kUnknown8)},
            {kOnJoinRequest, Fn<OnSessionJoinRequest>}, {kUnknown10, Forwarded(kUnknown10)},
            {kUnknown11, Forwarded(kUnknown11)});

}  // namespace tavrin
