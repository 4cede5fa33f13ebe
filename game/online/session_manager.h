#pragma once

#include "console/session.h"
#include "game/engine/event_listener.h"
#include "game/engine/named_object_base.h"
#include "game/profile/player_record.h"
#include "guest/lock.h"

namespace console {
struct StatsWriteView;
}

namespace tavrin {

struct TuningValue;

// The interfaces through which the engine reports to a session, and the game sends messages.
struct SessionEvents : Extends<SessionEvents, console::SessionEventSink> {};
struct SessionMessages : Extends<SessionMessages, EventListener> {};

// A tuning value: 1 while the player waits for the service.
inline constexpr title::Text kBusyValue{0x8200B58C};

// How many matches a member has played to the end.
struct MemberSlot {
  Be<uint64_t> player;  // 0 for a free slot
  Be<uint32_t> matches;
};
GUEST_SIZE(MemberSlot, 16);

// The game's side of an online session. It owns the console's engine, carries the game's messages
// to and from the other members, and tells the player what went wrong. It belongs to the main
// thread, except for the session for results, which the thread that posts them uses.
struct SessionManager : Extends<SessionManager, NamedObjectBase>, SessionEvents, SessionMessages {
  using Base = NamedObjectBase;
  using NamedObjectBase::kDeleteSlot;
  using NamedObjectBase::SetTable;
  using RefCountedObject::operator new;
  using RefCountedObject::operator delete;

  static constexpr Slot<6, void()> kClose{};
  static constexpr uint32_t kNobody = 255;

  SessionManager();
  ~SessionManager();

  Ptr<console::SessionEngine> engine;       // +144: owned; null while the service is closed
  Ptr<console::SessionQuery> query;         // +148: owned; the last search
  Ptr<console::SessionEventSink> listener;  // +152: also hears all events; the game sets none
  console::SessionDescription invitation;   // +156: to the session that a player wants to join
  Be<uint32_t> invited_user;                // +240
  Be<bool> join_requested;         // +244: to join it once the present session has been left
  Vector<ContactRecord> contacts;  // +248
  Be<bool> unused_264;
  Vector<RefPtr<NumberedMessage>> outgoing;  // +268
  Vector<RefPtr<NumberedMessage>> incoming;  // +284
  guest::CriticalSection incoming_lock;      // +300
  guest::CriticalSection outgoing_lock;      // +328
  guest::CriticalSection lock;               // +356: of engine and query; held during all events
  Be<uint32_t> unused_384[4];
  Be<uint64_t> results_nonce;      // +400: of the separate session for results
  Be<uint32_t> results_session;    // +408: its handle, or 0
  std::byte results_info[60]{};    // +412
  Ptr<void> registration;          // +472: the service's answer about that session
  MemberSlot members[5];           // +480
  RefPtr<TuningValue> busy_value;  // +560: 1 while the player waits to be let in
  Be<uint32_t> padding_564;

  void Close() { Virtual(kClose); }
  console::SessionState GetState() const {
    return engine ? engine->GetState() : console::SessionState::kIdle;
  }

  // Whether this machine leads the session.
  bool IsHost() const { return engine && engine->IsHost(); }

  // Opens this kind of online service, in place of the one that is open.
  bool Reopen(uint32_t kind);

  // Opens a session for others to join. Returns 0 if that has started.
  int32_t Host(uint32_t public_places, uint32_t private_places, uint32_t context_count,
               const console::ContextRecord* contexts, uint32_t property_count,
               const console::PropertyRecord* properties);
  // What kind of session the next one is.
  void SetKind(uint32_t kind);
  // Searches for up to `most` sessions in the background.
  void StartSearch(uint32_t most, uint32_t mode, uint32_t context_count,
                   const console::ContextRecord* contexts, uint32_t property_count,
                   const console::PropertyRecord* properties);
  bool IsSearching() const;
  // Joins a session that was found, and shows the lobby or an error.
  int32_t JoinSearchResult(uint32_t index);

  // Members of the session. 0 and null without one.
  uint32_t GetMemberCount() const;
  console::SessionMember* GetMember(uint32_t index) const;
  // The player at this machine.
  console::SessionMember* GetLocalMember() const;
  // The context that a session was opened with; 0 without one.
  uint32_t GetContext(uint32_t id) const;

  // Drops all messages that wait to be taken or sent.
  void ClearMessages();

  // A session for results: create it, start it, write to it, end it.
  bool CreateResultsSession(uint32_t flags, uint32_t user, uint32_t public_places,
                            uint32_t private_places);
  bool StartResultsSession(uint32_t flags);
  void WriteResults(uint32_t user, uint32_t count, const console::StatsWriteView* views);
  void EndResultsSession();
};
GUEST_SIZE(SessionManager, 568);

// Derived classes call these in their own versions.
void SessionManagerUpdate(SessionManager* manager, uint32_t frame);
void OnSessionState(SessionEvents* events, console::SessionState before, console::SessionState now,
                    int32_t result);
void OnSessionJoined(SessionEvents* events, console::SessionMember* member);
void OnSessionLeft(SessionEvents* events, console::SessionMember* member);
void OnSessionNewHost(SessionEvents* events, console::SessionMember* host);
void OnSessionStatistics(SessionEvents* events, console::SessionMember* member);

// Two contexts and several properties describe a match, and a search can ask for them.
inline constexpr uint32_t kGameTypeContext = 0x800A, kGameModeContext = 0x800B;
inline constexpr uint32_t kRankedMatch = 0, kStandardMatch = 1;
inline constexpr uint32_t kMatchOverProperty = 0x1000000B;  // 0 while players are in a match

console::PropertyRecord MakeProperty(uint32_t id, int32_t value);

// Kinds of sessions.
inline constexpr uint32_t kStandardSession = 2, kRankedSession = 3;

}  // namespace tavrin
