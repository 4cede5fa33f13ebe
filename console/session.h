#pragma once

#include <utility>

#include "console/error.h"
#include "console/handle.h"
#include "console/property.h"
#include "console/text.h"
#include "guest/heap.h"
#include "guest/table.h"

// Matches with players on other machines. The console had an online service for them; here they are
// in the local network (see lan_engine.h). All objects are called through their virtual tables. The
// classes below by themselves do nothing: their sessions are empty, and every attempt to begin a
// match fails.
namespace console {

using guest::Slot;

struct StatsWriteView;

// Further errors. The game has a screen of its own for a match that is gone, and one for all
// others.
inline constexpr int32_t kMatchIsGone = static_cast<int32_t>(0x80155202);
inline constexpr int32_t kEngineExists = static_cast<int32_t>(0x800700B7);

// The common part of the objects: T names the slot that destroys it.
template <class T>
struct SessionObject : guest::HeapObject {
  guest::Be<guest::Address> table = guest::virtual_table<T>.address();

  SessionObject() = default;
  SessionObject(const SessionObject&) = delete;
  SessionObject& operator=(const SessionObject&) = delete;
  void SetTable(guest::Address address) { table = address; }

  void Release() { Virtual(Slot<T::kDeleteSlot, void*(uint32_t)>{}, 1u); }

 protected:
  template <int kIndex, class R, class... A>
  R Virtual(Slot<kIndex, R(A...)> slot, std::type_identity_t<A>... arguments) {
    return guest::CallSlot(table, slot, this, std::forward<A>(arguments)...);
  }
};

inline constexpr uint32_t kMostMembers = 6;

// One player of a session.
struct SessionMember : SessionObject<SessionMember> {
  static constexpr int kDeleteSlot = 1;
  static constexpr Slot<0, uint64_t()> kGetId{};
  static constexpr Slot<5, const WideUnit*()> kGetName{};
  static constexpr Slot<9, bool()> kHasSkill{};
  static constexpr Slot<12, bool()> kHasFirstMark{};
  static constexpr Slot<14, bool()> kHasSecondMark{};
  static constexpr Slot<15, bool()> kIsReady{};
  static constexpr Slot<18, void(bool)> kSetReady{};
  static constexpr Slot<19, void(SessionMember*, const void*, uint32_t, uint32_t)> kSend{};
  static constexpr Slot<22, void(uint32_t, const StatsWriteView*)> kWriteStats{};

  uint64_t GetId() { return Virtual(kGetId); }
  const WideUnit* GetName() { return Virtual(kGetName); }  // of 15 units at most
  bool HasSkill() { return Virtual(kHasSkill); }  // whether a standard match counts for it too
  bool HasFirstMark() { return Virtual(kHasFirstMark); }  // icons in the player's row
  bool HasSecondMark() { return Virtual(kHasSecondMark); }
  bool IsReady() { return Virtual(kIsReady); }
  void SetReady(bool ready) { Virtual(kSetReady, ready); }
  // Sends a copy of the data to another player, or to all of them.
  void Send(SessionMember* to, const void* data, uint32_t size, uint32_t flags) {
    Virtual(kSend, to, data, size, flags);
  }
  void WriteStats(uint32_t count, const StatsWriteView* views) {
    Virtual(kWriteStats, count, views);
  }
};

// Properties of a match that aren't the game's own: who has opened it, and how open the network is
// there, which has no meaning here.
inline constexpr uint32_t kHostProperty = 0x20008107, kHostNameProperty = 0x40008109;
inline constexpr uint32_t kNetworkProperty = 0x10000006;

// One match that a search has found.
struct SearchResultRecord {
  std::byte session[60];  // what the engine needs to join it
  guest::Be<uint32_t> open_public_places, open_private_places;
  guest::Be<uint32_t> filled_public_places, filled_private_places;
  guest::Be<uint32_t> property_count, context_count;
  guest::Ptr<PropertyRecord> properties;
  guest::Ptr<ContextRecord> contexts;
};
GUEST_SIZE(SearchResultRecord, 92);

struct ConnectionQuality {
  guest::Be<uint32_t> reserved[3];
  guest::Be<uint16_t> latency;  // +12: in milliseconds
};

// A search for matches and what it has found. Here it is finished at once and has found nothing.
struct SessionQuery : SessionObject<SessionQuery> {
  static constexpr int kDeleteSlot = 0;
  static constexpr Slot<1, uint32_t()> kGetStatus{};
  static constexpr Slot<5, uint32_t()> kGetResultCount{};
  static constexpr Slot<6, SearchResultRecord*(uint32_t)> kGetResult{};
  static constexpr Slot<7, ConnectionQuality*(uint32_t)> kGetQuality{};

  static constexpr uint32_t kRunning = 1, kFinished = 2;

  uint32_t GetStatus() { return Virtual(kGetStatus); }
  uint32_t GetResultCount() { return Virtual(kGetResultCount); }
  SearchResultRecord* GetResult(uint32_t index) { return Virtual(kGetResult, index); }
  ConnectionQuality* GetQuality(uint32_t index) { return Virtual(kGetQuality, index); }
};

// How to join a match that a player was invited to.
struct SessionDescription {
  std::byte bytes[84]{};
};

enum class SessionState : int32_t {
  kIdle = 0,
  kHosting = 1,  // the player waits for a new session,
  kJoining = 2,  // or to be let into one
  kLobby = 3,
  kMatch = 6,
  kAfterMatch = 7,
};

// Is told what happens in a session. The engine calls it only from its Update. We don't know what
// the other slots are for.
struct SessionEventSink {
  static constexpr int kDeleteSlot = guest::kNoDeleteSlot;
  // A request is done, or has failed. The start of a match is reported as a change from kMatch to
  // kMatch.
  static constexpr Slot<0, void(SessionState before, SessionState now, int32_t result)> kOnState{};
  static constexpr Slot<1, void(SessionMember*)> kOnJoined{};
  static constexpr Slot<2, void(SessionMember*)> kOnLeft{};
  static constexpr Slot<3, void(SessionMember*)> kOnNewHost{};  // after the old one has left
  static constexpr Slot<4, void(SessionMember* from, SessionMember* to, uint32_t flags,
                                const void* data, uint32_t size)>
      kOnData{};
  static constexpr Slot<5, void(SessionMember*)> kOnStatistics{};  // it's time to write them
  static constexpr Slot<6, void(SessionMember*, uint32_t)> kUnknown6{};
  static constexpr Slot<7, void(uint32_t, uint32_t, uint32_t)> kUnknown7{};
  static constexpr Slot<8, void(uint32_t, uint32_t, uint32_t)> kUnknown8{};
  // A player wants to go to another session.
  static constexpr Slot<9, void(uint32_t user, const SessionDescription*)> kOnJoinRequest{};
  static constexpr Slot<10, void(uint32_t, uint32_t, uint32_t)> kUnknown10{};
  static constexpr Slot<11, void(uint32_t, uint32_t, uint32_t)> kUnknown11{};

  guest::Be<guest::Address> sink_table;

  SessionEventSink() { SetTable(guest::virtual_table<SessionEventSink>.address()); }
  SessionEventSink(const SessionEventSink&) = delete;
  SessionEventSink& operator=(const SessionEventSink&) = delete;
  void SetTable(guest::Address address) { sink_table = address; }

  template <int kIndex, class... A>
  void Tell(Slot<kIndex, void(A...)> event, std::type_identity_t<A>... arguments) {
    guest::CallSlot(sink_table, event, this, arguments...);
  }
};
GUEST_SIZE(SessionEventSink, 4);

struct SessionEngine : SessionObject<SessionEngine> {
  static constexpr int kDeleteSlot = 0;
  static constexpr Slot<1, void()> kUpdate{};
  static constexpr Slot<2, int32_t(uint32_t, uint32_t, uint32_t, uint32_t, uint32_t,
                                   const PropertyRecord*, uint32_t, const ContextRecord*)>
      kHost{};
  static constexpr Slot<3, int32_t(uint32_t, uint32_t, const SearchResultRecord*)> kJoin{};
  static constexpr Slot<4, int32_t(uint32_t, uint32_t, const SessionDescription*)> kJoinDescribed{};
  static constexpr Slot<5, void(uint32_t)> kLeave{};
  static constexpr Slot<6, void()> kStartMatch{};
  static constexpr Slot<7, int32_t()> kEndMatch{};
  static constexpr Slot<9, void(uint32_t, uint32_t, uint32_t, uint32_t, uint32_t,
                                const PropertyRecord*, uint32_t, const ContextRecord*,
                                guest::Ptr<SessionQuery>*)>
      kSearch{};
  static constexpr Slot<11, bool()> kIsHost{};
  static constexpr Slot<13, uint32_t()> kGetMemberCount{};
  static constexpr Slot<14, SessionMember*(uint32_t)> kGetMember{};
  static constexpr Slot<15, SessionMember*(uint64_t)> kFindMember{};
  static constexpr Slot<16, SessionMember*(uint32_t)> kGetLocalMember{};
  static constexpr Slot<19, void()> kClearReady{};
  static constexpr Slot<20, bool()> kIsEveryoneReady{};
  static constexpr Slot<22, const ContextRecord*(uint32_t)> kGetContext{};
  static constexpr Slot<23, void(const PropertyRecord*)> kSetProperty{};
  static constexpr Slot<24, const PropertyRecord*(uint32_t)> kGetProperty{};
  static constexpr Slot<26, SessionState()> kGetState{};
  static constexpr Slot<29, int32_t(uint32_t, guest::Be<uint32_t>*, guest::Be<uint32_t>*)> kQuery{};
  static constexpr Slot<30, void(uint32_t, const guest::Be<uint32_t>*, uint32_t)> kSetOption{};

  explicit SessionEngine(SessionEventSink* sink) : sink(sink) {}
  // Its members and queries end with it, and the sink hears nothing of that.
  ~SessionEngine();

  // Once a frame. Events reach the sink from here only.
  void Update() { Virtual(kUpdate); }
  // The users that take part are given as bits.
  int32_t Host(uint32_t user, uint32_t users, uint32_t public_places, uint32_t private_places,
               uint32_t property_count, const PropertyRecord* properties, uint32_t context_count,
               const ContextRecord* contexts) {
    return Virtual(kHost, user, users, public_places, private_places, property_count, properties,
                   context_count, contexts);
  }
  int32_t Join(uint32_t user, uint32_t users, const SearchResultRecord* match) {
    return Virtual(kJoin, user, users, match);
  }
  int32_t JoinDescribed(uint32_t user, uint32_t users, const SessionDescription* match) {
    return Virtual(kJoinDescribed, user, users, match);
  }
  void Leave() { Virtual(kLeave, 1u); }
  void StartMatch() { Virtual(kStartMatch); }
  int32_t EndMatch() { return Virtual(kEndMatch); }
  // Stores a new query, which the caller releases.
  void Search(uint32_t user, uint32_t users, uint32_t mode, uint32_t most, uint32_t property_count,
              const PropertyRecord* properties, uint32_t context_count,
              const ContextRecord* contexts, guest::Ptr<SessionQuery>* query) {
    Virtual(kSearch, user, users, mode, most, property_count, properties, context_count, contexts,
            query);
  }
  // Whether this machine leads the session.
  bool IsHost() { return Virtual(kIsHost); }
  uint32_t GetMemberCount() { return Virtual(kGetMemberCount); }
  SessionMember* GetMember(uint32_t index) { return Virtual(kGetMember, index); }
  SessionMember* FindMember(uint64_t id) { return Virtual(kFindMember, id); }
  SessionMember* GetLocalMember(uint32_t user) { return Virtual(kGetLocalMember, user); }
  void ClearReady() { Virtual(kClearReady); }
  bool IsEveryoneReady() { return Virtual(kIsEveryoneReady); }
  const ContextRecord* GetContext(uint32_t id) { return Virtual(kGetContext, id); }
  void SetProperty(const PropertyRecord* property) { Virtual(kSetProperty, property); }
  const PropertyRecord* GetProperty(uint32_t id) { return Virtual(kGetProperty, id); }
  SessionState GetState() { return Virtual(kGetState); }

  static constexpr uint32_t kPublicPlaces = 1, kPrivatePlaces = 2, kFilledPublicPlaces = 3;
  // 0 when the value is stored.
  int32_t Query(uint32_t what, guest::Be<uint32_t>* value, guest::Be<uint32_t>* size) {
    return Virtual(kQuery, what, value, size);
  }
  static constexpr uint32_t kSearchMode = 6, kCountdown = 7;
  void SetOption(uint32_t option, const guest::Be<uint32_t>* value, uint32_t size) {
    Virtual(kSetOption, option, value, size);
  }

  guest::Ptr<SessionEventSink> sink;  // may be null
};

// Makes the engine; there is one at a time. Returns a negative code, and stores null, on failure.
int32_t CreateSessionEngine(uint32_t parameter, SessionEventSink* sink,
                            guest::Ptr<SessionEngine>* engine);

// Lists friends, 50 at a time, from a place in their list on. Nobody has any, so this fails.
Status CreateContactEnumerator(uint32_t user, uint32_t first, uint32_t at_once,
                               guest::Be<uint32_t>* buffer_size, guest::Be<Handle>* list);

// How open the network is for players outside: from 1, the best, to 3.
inline uint32_t SystemQueryDword() { return 1; }

inline void NetworkStartup() {}
inline void SocketStartup() {}
inline void SocketCleanup() {}
inline void NetworkCleanup() {}

}  // namespace console
