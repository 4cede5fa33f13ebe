#include "game/online/session_operations.h"

#include <algorithm>
#include <mutex>

#include "console/statistics.h"
#include "console/user.h"
#include "game/engine/active_user.h"
#include "game/frontend/screen_manager.h"

// What screens do with sessions: open, find and join them, and post results.
namespace tavrin {
namespace {

using console::SessionState;

constexpr title::Text kMatchGone{0x82003D98};
constexpr int32_t kNoSession = 1;  // as a result
constexpr uint32_t kRegisters = 0x10;

uint32_t GetUserMask() { return 1u << GetActiveUserIndex(); }

RefPtr<ScreenBase> ShowLobby() {
  const RefPtr<ScreenBase> lobby = CreateScreenByName(kLobbyScreen);
  ShowScreen(lobby);
  return lobby;
}

// A page that has only now been shown isn't active before the next frame.
void ShowJoinError(int32_t result) {
  if (const auto shown = GetShownScreen())
    shown->OpenChild(GetMatchNotice(result == console::kMatchIsGone));
}

void RegisterSessionResults(SessionManager* manager) {
  TrackedDelete(manager->registration);
  manager->registration = nullptr;
  Be<uint32_t> size = 0u;
  const uint32_t session = manager->results_session;
  if (console::RegisterStatsSession(session, manager->results_nonce, &size, nullptr) !=
          console::kBufferTooSmall ||
      size == 0u)
    return;
  manager->registration = TrackedNew(size);
  if (!manager->registration) return;
  std::fill_n(static_cast<std::byte*>(manager->registration.get()), +size, std::byte{});
  console::RegisterStatsSession(session, manager->results_nonce, &size, manager->registration);
}

void DeleteResultsSession(SessionManager* manager) {
  console::DeleteStatsSession(manager->results_session);
  console::CloseSystemHandle(manager->results_session);
  manager->results_session = 0u;
}

}  // namespace

const char* GetMatchNotice(bool match_is_gone) {
  return match_is_gone ? kMatchGone : kOnlineErrorScreen;
}

int32_t SessionManager::Host(uint32_t public_places, uint32_t private_places,
                             uint32_t context_count, const console::ContextRecord* contexts,
                             uint32_t property_count, const console::PropertyRecord* properties) {
  std::scoped_lock guard(lock);
  if (!engine) return kNoSession;
  contacts = ReadPlayerContactList(0);
  ClearMessages();
  if (public_places == 0) {
    public_places = 1;
    private_places -= 1;
  }
  return engine->Host(GetActiveUserIndex(), GetUserMask(), public_places, private_places,
                      property_count, properties, context_count, contexts);
}

void SessionManager::SetKind(uint32_t kind) {
  std::scoped_lock guard(lock);
  if (!engine || GetState() != SessionState::kIdle) return;
  const Be<uint32_t> value = kind;
  engine->SetOption(console::SessionEngine::kSearchMode, &value, sizeof value);
}

void SessionManager::StartSearch(uint32_t most, uint32_t mode, uint32_t context_count,
                                 const console::ContextRecord* contexts, uint32_t property_count,
                                 const console::PropertyRecord* properties) {
  std::scoped_lock guard(lock);
  if (!engine) return;
  if (query) query->Release();
  query = nullptr;
  engine->Search(GetActiveUserIndex(), GetUserMask(), mode, most, property_count, properties,
                 context_count, contexts, &query);
}

bool SessionManager::IsSearching() const {
  return query && query->GetStatus() != console::SessionQuery::kFinished;
}

int32_t SessionManager::JoinSearchResult(uint32_t index) {
  std::scoped_lock guard(lock);
  if (!engine || !query || index >= query->GetResultCount()) return kNoSession;
  ClearMessages();
  const int32_t result = engine->Join(GetActiveUserIndex(), GetUserMask(), query->GetResult(index));
  if (result < 0)
    ShowJoinError(result);
  else
    ShowLobby();
  return result;
}

void JoinRequestedSession(SessionManager* manager) {
  SetActiveUserIndex(manager->invited_user);
  manager->SetKind(kStandardSession);
  manager->ClearMessages();
  manager->join_requested = false;
  manager->invited_user = SessionManager::kNobody;
  const int32_t result =
      manager->engine->JoinDescribed(GetActiveUserIndex(), GetUserMask(), &manager->invitation);
  if (result < 0) {
    manager->engine->Leave();
    ShowScreenByName(kStartScreen);
    return ShowJoinError(result);
  }
  // Going back mustn't lead to the previous match.
  if (const auto lobby = ShowLobby()) lobby->return_screen.Reset();
}

void CountFinishedMatch(SessionManager* manager) {
  for (uint32_t i = 0; i < manager->GetMemberCount(); ++i) {
    console::SessionMember* const member = manager->GetMember(i);
    if (!member) continue;
    for (MemberSlot& slot : manager->members)
      if (slot.player == member->GetId()) ++slot.matches;
  }
}

bool SessionManager::CreateResultsSession(uint32_t flags, uint32_t user, uint32_t public_places,
                                          uint32_t private_places) {
  RequireSignedInUser();
  if (results_session != 0u) DeleteResultsSession(this);
  console::SetUserContextValue(user, kGameTypeContext, kStandardMatch);
  if (console::CreateStatsSession(flags, user, public_places, private_places, &results_nonce,
                                  results_info, &results_session) != console::kSuccess)
    return false;
  console::JoinStatsSession(results_session, user, true);
  if (flags & kRegisters) RegisterSessionResults(this);
  return true;
}

bool SessionManager::StartResultsSession(uint32_t flags) {
  return results_session != 0u &&
         console::StartStatsSession(results_session, flags) == console::kSuccess;
}

void SessionManager::WriteResults(uint32_t, uint32_t count, const console::StatsWriteView* views) {
  if (results_session != 0u)
    console::WriteStats(results_session, GetActiveUserXuid(), count, views);
}

void SessionManager::EndResultsSession() {
  if (results_session != 0u && console::EndStatsSession(results_session) == console::kSuccess)
    DeleteResultsSession(this);
}

GUEST_ALIAS(0x821BC6A8, SetSessionOption, SessionManager::SetKind);
GUEST_ALIAS(0x821BC810, StartSessionSearch, SessionManager::StartSearch);
GUEST_ALIAS(0x821BC568, IsSessionSearchRunning, SessionManager::IsSearching);
GUEST_ALIAS(0x821BD220, JoinSearchResult, SessionManager::JoinSearchResult);
GUEST_ALIAS(0x821BC738, CreatePlatformSession, SessionManager::CreateResultsSession);
GUEST_ALIAS(0x821BC3B8, StartPlatformSession, SessionManager::StartResultsSession);
GUEST_ALIAS(0x821BC468, WritePlayerSessionStats, SessionManager::WriteResults);
GUEST_ALIAS(0x821BC400, EndPlatformSession, SessionManager::EndResultsSession);

}  // namespace tavrin
