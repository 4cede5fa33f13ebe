#pragma once

#include <utility>

#include "console/error.h"
#include "console/handle.h"
#include "console/property.h"
#include "console/text.h"
#include "guest/heap.h"
#include "guest/table.h"

// Matches with players on other machines, through the console's online service. There is none here:
// the engine exists, is idle and has nobody in its session, and what needs the service fails. Its
// objects are called through their virtual tables, so another engine can take its place.
namespace console {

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

  void Release() { Virtual<void*>(T::kDeleteSlot, 1u); }

 protected:
  template <class R = void, class... A>
  R Virtual(int slot, A... arguments) {
    return guest::CallSlot<R, void*, A...>(table, slot, this, std::forward<A>(arguments)...);
  }
};

// One player of a session.
struct SessionMember : SessionObject<SessionMember> {
  static constexpr int kDeleteSlot = 1;

  uint64_t GetId() { return Virtual<uint64_t>(0); }
  const WideUnit* GetName() { return Virtual<const WideUnit*>(5); }  // of 15 units at most
  bool HasSkill() { return Virtual<bool>(9); }       // whether a standard match counts for it too
  bool HasFirstMark() { return Virtual<bool>(12); }  // icons in the player's row
  bool HasSecondMark() { return Virtual<bool>(14); }
  bool IsReady() { return Virtual<bool>(15); }
  void SetReady(bool ready) { Virtual(18, ready); }
  // Sends a copy of the data to another player, or to all of them.
  void Send(SessionMember* to, const void* data, uint32_t size, uint32_t flags) {
    Virtual(19, to, data, size, flags);
  }
  void WriteStats(uint32_t count, const StatsWriteView* views) { Virtual(22, count, views); }
};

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
  guest::Be<uint16_t> latency;  // in milliseconds
};
GUEST_OFFSET(ConnectionQuality, latency, 12);

// A search for matches and what it has found. Here it is finished at once and has found nothing.
struct SessionQuery : SessionObject<SessionQuery> {
  static constexpr int kDeleteSlot = 0;
  static constexpr uint32_t kFinished = 2;

  uint32_t GetStatus() { return Virtual<uint32_t>(1); }
  uint32_t GetResultCount() { return Virtual<uint32_t>(5); }
  SearchResultRecord* GetResult(uint32_t index) { return Virtual<SearchResultRecord*>(6, index); }
  ConnectionQuality* GetQuality(uint32_t index) { return Virtual<ConnectionQuality*>(7, index); }
};

// How to join a match that a player was invited to.
struct SessionDescription {
  std::byte bytes[84];
};

enum class SessionState : int32_t {
  kIdle = 0,
  kLobby = 3,
  kMatch = 6,
  kAfterMatch = 7,
};

struct SessionEngine : SessionObject<SessionEngine> {
  static constexpr int kDeleteSlot = 0;

  explicit SessionEngine(void* sink) : sink(sink) {}
  ~SessionEngine();

  // The users that take part are given as bits.

  // Once a frame. Events reach the sink from here only.
  void Update() { Virtual(1); }
  int32_t Host(uint32_t user, uint32_t users, uint32_t public_places, uint32_t private_places,
               uint32_t property_count, const PropertyRecord* properties, uint32_t context_count,
               const ContextRecord* contexts) {
    return Virtual<int32_t>(2, user, users, public_places, private_places, property_count,
                            properties, context_count, contexts);
  }
  int32_t Join(uint32_t user, uint32_t users, const SearchResultRecord* match) {
    return Virtual<int32_t>(3, user, users, match);
  }
  int32_t JoinDescribed(uint32_t user, uint32_t users, const SessionDescription* match) {
    return Virtual<int32_t>(4, user, users, match);
  }
  void Leave() { Virtual(5, 1u); }
  void StartMatch() { Virtual(6); }
  int32_t EndMatch() { return Virtual<int32_t>(7); }
  // Stores a new query, which the caller releases.
  void Search(uint32_t user, uint32_t users, uint32_t mode, uint32_t most, uint32_t property_count,
              const PropertyRecord* properties, uint32_t context_count,
              const ContextRecord* contexts, guest::Ptr<SessionQuery>* query) {
    Virtual(9, user, users, mode, most, property_count, properties, context_count, contexts, query);
  }
  bool IsHost() { return Virtual<bool>(11); }
  uint32_t GetMemberCount() { return Virtual<uint32_t>(13); }
  SessionMember* GetMember(uint32_t index) { return Virtual<SessionMember*>(14, index); }
  SessionMember* FindMember(uint64_t id) { return Virtual<SessionMember*>(15, id); }
  SessionMember* GetLocalMember(uint32_t user) { return Virtual<SessionMember*>(16, user); }
  void ClearReady() { Virtual(19); }
  bool IsEveryoneReady() { return Virtual<bool>(20); }
  const ContextRecord* GetContext(uint32_t id) { return Virtual<const ContextRecord*>(22, id); }
  void SetProperty(const PropertyRecord* property) { Virtual(23, property); }
  const PropertyRecord* GetProperty(uint32_t id) { return Virtual<const PropertyRecord*>(24, id); }
  SessionState GetState() { return Virtual<SessionState>(26); }

  static constexpr uint32_t kPublicPlaces = 1, kPrivatePlaces = 2, kFilledPublicPlaces = 3;
  // 0 when the value is stored.
  int32_t Query(uint32_t what, guest::Be<uint32_t>* value, guest::Be<uint32_t>* size) {
    return Virtual<int32_t>(29, what, value, size);
  }
  static constexpr uint32_t kSearchMode = 6, kCountdown = 7;
  void SetOption(uint32_t option, const guest::Be<uint32_t>* value, uint32_t size) {
    Virtual(30, option, value, size);
  }

  guest::Ptr<void> sink;  // the game's object that hears of events
};

// Makes the engine; there is one at a time. Answers a negative code, and null, on failure.
int32_t CreateSessionEngine(uint32_t parameter, void* sink, guest::Ptr<SessionEngine>* engine);

// Friends, 50 at a time, from a place in their list on. Nobody has any, so this fails.
Status CreateContactEnumerator(uint32_t user, uint32_t first, uint32_t at_once,
                               guest::Be<uint32_t>* buffer_size, guest::Be<Handle>* list);

// A value of the online service that matches are told apart by.
inline uint32_t SystemQueryDword() { return 1; }

inline void NetworkStartup() {}
inline void SocketStartup() {}
inline void SocketCleanup() {}
inline void NetworkCleanup() {}

}  // namespace console
