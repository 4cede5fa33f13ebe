#include "game/online/session_manager.h"

#include <mutex>

#include "game/engine/active_user.h"
#include "game/engine/class_number_registry.h"
#include "game/engine/memory_stream.h"
#include "game/engine/tuning_value.h"
#include "game/online/session_operations.h"

// How a session is opened, updated and closed, and the messages of its members.
namespace tavrin {
namespace {

using console::SessionEngine;
using console::SessionMember;
using console::SessionState;

constexpr title::Global<Be<SessionState>> kLastState{0x82702F74};
constexpr uint32_t kReliable = 3;

void ReleaseSessionEngine(SessionManager* manager) {
  if (manager->query) manager->query->Release();
  manager->query = nullptr;
  if (manager->engine) manager->engine->Release();
  manager->engine = nullptr;
}

// Sends to all members, this player included.
void SendQueuedSessionObjects(SessionManager* manager) {
  SessionMember* const player = manager->GetLocalMember();
  if (!player) return;
  std::scoped_lock guard(manager->outgoing_lock);
  for (const auto& message : manager->outgoing) {
    MemoryStream packet;
    message->Serialize(&packet);
    player->Send(nullptr, packet.data, packet.size, kReliable);
  }
  manager->outgoing.clear();
}

void SessionManagerQueueOutgoing(SessionMessages* messages, NumberedMessage* message) {
  auto* const manager = static_cast<SessionManager*>(messages);
  message->player = GetActiveUserXuid();
  std::scoped_lock guard(manager->outgoing_lock);
  manager->outgoing.push_back(message);
}

void SessionManagerTakeIncoming(SessionMessages* messages, Vector<RefPtr<NumberedMessage>>* taken) {
  auto* const manager = static_cast<SessionManager*>(messages);
  taken->clear();
  std::scoped_lock guard(manager->incoming_lock);
  std::swap(*taken, manager->incoming);
}

void* DeleteByMessages(SessionMessages* messages, uint32_t flags) {
  static_cast<SessionManager*>(messages)->Delete(flags);
  return messages;
}

SessionEngine* GetSessionEngine(SessionManager* manager) { return manager->engine; }
void SessionLock(SessionManager* manager) { manager->lock.lock(); }
void SessionUnlock(SessionManager* manager) { manager->lock.unlock(); }

}  // namespace

SessionManager::SessionManager() {
  SessionEvents::SetTable(guest::virtual_table<SessionEvents>.address());
  busy_value = GetOrCreateTuningValue(kBusyValue);
}
SessionManager::~SessionManager() {
  ReleaseSessionEngine(this);
  TrackedDelete(registration);
}

bool SessionManager::Reopen(uint32_t kind) {
  ReleaseSessionEngine(this);
  return console::CreateSessionEngine(kind, this, &engine) >= 0;
}

void SessionManagerUpdate(SessionManager* manager, uint32_t) {
  std::scoped_lock guard(manager->lock);
  if (!manager->engine) return;
  SendQueuedSessionObjects(manager);
  manager->engine->Update();
  const SessionState state = manager->GetState();
  if (state == SessionState::kIdle && manager->join_requested) JoinRequestedSession(manager);
  *kLastState = state;
}

// Packets come from other machines. After a message that is incomplete or of an unknown class, the
// rest can't be read. Outside a match nobody takes the messages, so they aren't kept.
void OnSessionData(SessionEvents* events, SessionMember* from, SessionMember* to, uint32_t flags,
                   const void* data, uint32_t size) {
  auto* const manager = static_cast<SessionManager*>(events);
  const auto* next = static_cast<const uint8_t*>(data);
  const bool is_match = manager->GetState() == SessionState::kMatch;
  for (uint32_t left = is_match ? size : 0; left != 0;) {
    const RefPtr<NumberedMessage> message = CreateByClassNumber(next, left);
    if (!message) break;
    next += message->size;
    left -= message->size;
    if (from) message->player = from->GetId();  // whatever the message claims
    std::scoped_lock guard(manager->incoming_lock);
    manager->incoming.push_back(message);
  }
  if (manager->listener)
    manager->listener->Tell(SessionEvents::kOnData, from, to, flags, data, size);
}

uint32_t SessionManager::GetMemberCount() const { return engine ? engine->GetMemberCount() : 0; }
SessionMember* SessionManager::GetMember(uint32_t index) const {
  return engine ? engine->GetMember(index) : nullptr;
}
SessionMember* SessionManager::GetLocalMember() const {
  return engine ? engine->GetLocalMember(GetActiveUserIndex()) : nullptr;
}
console::PropertyRecord MakeProperty(uint32_t id, int32_t value) {
  console::PropertyRecord property;
  property.id = id;
  property.value.type = console::ValueType::kInt32;
  property.value.int32 = value;
  return property;
}
uint32_t SessionManager::GetContext(uint32_t id) const {
  const auto* const context = engine ? engine->GetContext(id) : nullptr;
  return context ? +context->value : 0;
}

void SessionManager::ClearMessages() {
  {
    std::scoped_lock guard(outgoing_lock);
    outgoing.clear();
  }
  std::scoped_lock guard(incoming_lock);
  incoming.clear();
}

GUEST_ALIAS(0x821BD640, SessionManagerInit, guest::Construct<SessionManager>);
GUEST_ALIAS(0x821BD938, DestroySessionManager, guest::Destruct<SessionManager>);
GUEST_FUNCTION(0x821BDDF0, SessionManagerUpdate);
GUEST_FUNCTION(0x821BC698, SessionLock);
GUEST_FUNCTION(0x821BC6A0, SessionUnlock);
GUEST_ALIAS(0x821BC5B8, GetSessionMember144, GetSessionEngine);
GUEST_ALIAS(0x821BC030, SessionForwardSlot13, SessionManager::GetMemberCount);
GUEST_ALIAS(0x821BC060, SessionForwardSlot14, SessionManager::GetMember);
GUEST_FUNCTION(0x821BDE98, SessionManagerQueueOutgoing);
GUEST_FUNCTION(0x821BDF30, SessionManagerTakeIncoming);
GUEST_ALIAS(0x821BDFC0, SessionManagerReceiveRecords, OnSessionData);
GUEST_TABLE(SessionManager, 0x820248BC, {kUpdate, Fn<SessionManagerUpdate>},
            {kClose, Fn<ReleaseSessionEngine>});
GUEST_TABLE(SessionMessages, 0x82024878, {kDelete, Fn<DeleteByMessages>},
            {kPost, Fn<SessionManagerQueueOutgoing>}, {kTake, Fn<SessionManagerTakeIncoming>});

}  // namespace tavrin
