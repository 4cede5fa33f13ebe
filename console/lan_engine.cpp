#include "console/lan_engine.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <random>
#include <span>

#include "console/achievements.h"
#include "console/lan_search.h"
#include "console/lan_session.h"
#include "console/player_picture.h"
#include "console/statistics.h"
#include "console/user.h"
#include "guest/turns.h"
#include "runtime/flags.h"
#include "runtime/log.h"

// The game's view of a session: objects in its memory.
namespace console {
namespace {

using guest::Be;
using guest::Extends;
using guest::Fn;
using guest::Ptr;

kiv::cvar::Flag<int> network_port{"network_port", "Network",
                                  "The port at which matches in your network are found; sessions "
                                  "use the next free ones",
                                  27444};

uint16_t GetPort() {
  // A run timed by frames can't join real matches, so it gets a port of its own.
  static const uint16_t own_port = 30'000 + std::random_device()() % 20'000;
  if (guest::TakesTurns()) return own_port;
  return static_cast<uint16_t>(std::clamp(network_port.Get(), 1, 65'000));
}

struct Name {
  WideUnit units[16];
  Name() = default;
  explicit Name(const std::string& text) {
    std::copy_n(text.begin(), std::min<size_t>(text.size(), 15), units);
  }
  std::string text() const { return {units, std::find(units, std::end(units), 0)}; }
};

class LanGame;

struct LanMember : Extends<LanMember, SessionMember> {
  LanMember(LanGame* game, const LanPlayer& player)
      : game(game), id(player.id), name(player.name) {}

  LanGame* const game;
  Be<uint64_t> id;
  Name name;
};

void Copy(const LanTerms& terms, ContextRecord* contexts, PropertyRecord* properties) {
  for (const auto& [id, value] : terms.contexts) *contexts++ = {id, value};
  for (const auto& [id, value] : terms.properties) {
    PropertyRecord& property = *properties++;
    property.id = id;
    property.value.type = ValueType::kInt32;
    property.value.int32 = value;
  }
}

LanTerms MakeTerms(uint32_t property_count, const PropertyRecord* properties,
                   uint32_t context_count, const ContextRecord* contexts) {
  LanTerms terms;
  for (const ContextRecord& each : std::span(contexts, context_count))
    terms.contexts.emplace_back(each.id, each.value);
  for (const PropertyRecord& each : std::span(properties, property_count))
    terms.properties.emplace_back(each.id, each.value.int32);
  return terms;
}

// A session that was found, in the form that the game reads.
struct LanFound {
  SearchResultRecord record;
  ConnectionQuality quality;
  ContextRecord contexts[LanTerms::kMostTerms];
  PropertyRecord properties[LanTerms::kMostTerms + 2];
  Name host;
};

struct LanAddress {
  uint64_t session;
  kiv::net::Address address;
};
static_assert(sizeof(LanAddress) <= sizeof SearchResultRecord::session);

struct LanQuery : Extends<LanQuery, SessionQuery> {
  static constexpr size_t kMost = 10;

  explicit LanQuery(std::unique_ptr<LanSearch> search) : search(std::move(search)) {}

  std::unique_ptr<LanSearch> search;  // until it has ended
  Be<uint32_t> count;
  LanFound found[kMost];
};

void Fill(LanFound* found, const LanSearch::Find& find) {
  const LanTerms& terms = find.terms;
  const LanAddress place{terms.session, find.address};
  std::memcpy(found->record.session, &place, sizeof place);
  Copy(terms, found->contexts, found->properties);
  PropertyRecord* const host = found->properties + terms.properties.size();
  host[0].id = kHostProperty;
  host[0].value.type = ValueType::kInt64;
  host[0].value.int64 = static_cast<int64_t>(terms.players[0].id);
  found->host = Name(terms.players[0].name);
  KeepPicture(terms.players[0].id, terms.players[0].picture);
  host[1].id = kHostNameProperty;
  host[1].value.type = ValueType::kWideText;
  host[1].value.bytes = {static_cast<uint32_t>(sizeof found->host), found->host.units};
  const auto players = static_cast<uint32_t>(terms.players.size());
  found->record.filled_public_places = players;
  found->record.open_public_places = terms.public_places - players;
  found->record.open_private_places = terms.private_places;
  found->record.context_count = static_cast<uint32_t>(terms.contexts.size());
  found->record.property_count = static_cast<uint32_t>(terms.properties.size()) + 2;
  found->record.contexts = found->contexts;
  found->record.properties = found->properties;
  found->quality.latency = static_cast<uint16_t>(std::min(find.latency, 9999));
}

uint32_t QueryGetStatus(LanQuery* query) {
  if (!query->search) return SessionQuery::kFinished;
  if (query->search->Update()) return SessionQuery::kRunning;
  for (const auto& find : query->search->finds()) Fill(&query->found[query->count++], find);
  query->search = nullptr;
  return SessionQuery::kFinished;
}
uint32_t QueryGetResultCount(LanQuery* query) { return query->count; }
LanFound* QueryGetFound(LanQuery* query, uint32_t index) {
  return index < query->count ? &query->found[index] : nullptr;
}
SearchResultRecord* QueryGetResult(LanQuery* query, uint32_t index) {
  LanFound* const found = QueryGetFound(query, index);
  return found ? &found->record : nullptr;
}
ConnectionQuality* QueryGetQuality(LanQuery* query, uint32_t index) {
  LanFound* const found = QueryGetFound(query, index);
  return found ? &found->quality : nullptr;
}

// Tells the game of its session. The game's objects of the players live here.
class LanGame final : LanListener {
 public:
  explicit LanGame(SessionEventSink* sink) : sink_(sink) {}
  ~LanGame() {
    for (LanMember* const member : members_) delete member;
  }

  // Both return a negative code when it can't begin.
  int32_t Host(LanTerms terms);
  int32_t Join(kiv::net::Address leader, uint64_t session);
  void Leave() { leaving_ = session_ != nullptr; }
  void Update();

  // Null while there is none.
  LanSession* session() const { return leaving_ ? nullptr : session_.get(); }
  const std::vector<LanMember*>& members() const { return members_; }
  LanMember* Find(uint64_t id) const {
    const auto found = std::ranges::find(members_, id, [](const auto* each) { return +each->id; });
    return found == members_.end() ? nullptr : *found;
  }

 private:
  void OnState(SessionState before, SessionState now, int32_t result) override;
  void OnJoined(const LanPlayer& player) override;
  void OnLeft(uint64_t player) override;
  void OnNewLeader(uint64_t player) override;
  void OnData(uint64_t from, uint64_t to, uint32_t flags, std::string_view data) override;

  bool MakeSession();
  void Remove(LanMember* member);

  SessionEventSink* const sink_;
  std::unique_ptr<LanSession> session_;
  bool leaving_ = false;             // the game hears of it at the next update
  std::vector<LanMember*> members_;  // in the order of the session
};

bool LanGame::MakeSession() {
  if (session_ || !MayPlayOnline()) return false;
  char name[kGamerNameSize];
  GetUserGamerName(0, name, sizeof name);
  LanPlayer self{GetLocalPlayerId(), name, {}, false, GetOwnResults(900), GetEarnedPicture()};
  SignResults(self, GetLocalPlayerKey());
  session_ = std::make_unique<LanSession>(std::move(self), GetPort());
  return true;
}
int32_t LanGame::Host(LanTerms terms) {
  if (!MakeSession()) return kFailed;
  if (session_->Host(std::move(terms))) return 0;
  session_ = nullptr;
  return kFailed;
}
int32_t LanGame::Join(kiv::net::Address leader, uint64_t session) {
  if (!MakeSession()) return kFailed;
  if (session_->Join(leader, session)) return 0;
  session_ = nullptr;
  return kFailed;
}

void LanGame::Update() {
  if (!session_) return;
  if (!leaving_) return session_->Update(*this);
  const SessionState before = session_->state();
  session_ = nullptr;
  leaving_ = false;
  kiv::LogInfo("net", "This player has left the match");
  while (!members_.empty()) Remove(members_.back());
  if (before != SessionState::kIdle) sink_->Tell(sink_->kOnState, before, SessionState::kIdle, 0);
}

void LanGame::OnState(SessionState before, SessionState now, int32_t result) {
  // Whoever leads may say more than once that a match is over.
  if (before == SessionState::kMatch && now == SessionState::kAfterMatch)
    for (LanMember* const member : std::vector(members_)) sink_->Tell(sink_->kOnStatistics, member);
  if (now == SessionState::kIdle) Leave();
  sink_->Tell(sink_->kOnState, before, now, result);
}
void LanGame::OnJoined(const LanPlayer& player) {
  KeepPicture(player.id, player.picture);
  auto* const member = new LanMember(this, player);
  if (!member) return;
  members_.push_back(member);
  kiv::LogInfo("net", "{} has come to the match", player.name);
  sink_->Tell(sink_->kOnJoined, member);
}
void LanGame::OnLeft(uint64_t player) {
  LanMember* const member = Find(player);
  if (!member) return;
  kiv::LogInfo("net", "{} has left the match", member->name.text());
  Remove(member);
}
void LanGame::Remove(LanMember* member) {
  std::erase(members_, member);
  sink_->Tell(sink_->kOnLeft, member);
  delete member;
}
void LanGame::OnNewLeader(uint64_t player) {
  LanMember* const member = Find(player);
  if (!member) return;
  kiv::LogInfo("net", "{} leads the match now", member->name.text());
  sink_->Tell(sink_->kOnNewHost, member);
}
void LanGame::OnData(uint64_t from, uint64_t to, uint32_t flags, std::string_view data) {
  LanMember* const sender = Find(from);
  void* const copy = sender ? guest::Allocate(data.size()) : nullptr;
  if (!copy) return;
  std::memcpy(copy, data.data(), data.size());
  sink_->Tell(sink_->kOnData, sender, Find(to), flags, copy, static_cast<uint32_t>(data.size()));
  guest::Free(copy);
}

// Slots of a player.

const LanPlayer* GetPlayer(const LanMember* member) {
  LanSession* const session = member->game->session();
  return session ? session->terms().Find(member->id) : nullptr;
}
uint64_t MemberGetId(LanMember* member) { return member->id; }
const WideUnit* MemberGetName(LanMember* member) { return member->name.units; }
bool MemberIsReady(LanMember* member) {
  const LanPlayer* const player = GetPlayer(member);
  return player && player->is_ready;
}
bool MemberLeads(LanMember* member) { return member->game->members().front() == member; }
void MemberSetReady(LanMember* member, bool ready) {
  if (LanSession* const session = member->game->session();
      session && member->id == GetLocalPlayerId())
    session->SetReady(ready);
}
void MemberSend(LanMember* member, SessionMember* to, const void* data, uint32_t size,
                uint32_t flags) {
  if (LanSession* const session = member->game->session())
    session->Send(to ? to->GetId() : 0, flags, {static_cast<const char*>(data), size});
}

bool MemberHasSkill(LanMember*) { return true; }
// The game passes everybody's results. Each machine keeps those of its own player.
void MemberWriteStats(LanMember* member, uint32_t count, const StatsWriteView* views) {
  LanSession* const session = member->game->session();
  if (!session || member->id != GetLocalPlayerId() || count == 0 || views->count == 0) return;
  AddMatchResult(views->properties->value.int32);
  // Only now has the match been played. Anybody can come under any name, and would push friends off
  // the leaderboards.
  KeepResults(session->terms().players);
}

GUEST_TABLE(LanMember, 0, {kGetId, Fn<MemberGetId>}, {kGetName, Fn<MemberGetName>},
            {kIsReady, Fn<MemberIsReady>}, {kHasSkill, Fn<MemberHasSkill>},
            {kHasFirstMark, Fn<MemberLeads>}, {kWriteStats, Fn<MemberWriteStats>},
            {kSetReady, Fn<MemberSetReady>}, {kSend, Fn<MemberSend>});
GUEST_TABLE(LanQuery, 0, {kGetStatus, Fn<QueryGetStatus>},
            {kGetResultCount, Fn<QueryGetResultCount>}, {kGetResult, Fn<QueryGetResult>},
            {kGetQuality, Fn<QueryGetQuality>});

struct LanEngine : Extends<LanEngine, SessionEngine> {
  explicit LanEngine(SessionEventSink* sink)
      : Extends(sink), game(std::make_unique<LanGame>(sink)) {}

  LanSession* session() const { return game->session(); }

  std::unique_ptr<LanGame> game;
  // Copies of the session's, for the game to look at.
  ContextRecord contexts[LanTerms::kMostTerms];
  PropertyRecord properties[LanTerms::kMostTerms];
};

// Slots of the engine.

void EngineUpdate(LanEngine* engine) { engine->game->Update(); }

int32_t EngineHost(LanEngine* engine, uint32_t, uint32_t, uint32_t public_places,
                   uint32_t private_places, uint32_t property_count,
                   const PropertyRecord* properties, uint32_t context_count,
                   const ContextRecord* contexts) {
  LanTerms terms = MakeTerms(property_count, properties, context_count, contexts);
  terms.public_places = public_places + private_places;  // nobody can be invited
  return engine->game->Host(std::move(terms));
}
int32_t EngineJoin(LanEngine* engine, uint32_t, uint32_t, const SearchResultRecord* match) {
  LanAddress place;
  std::memcpy(&place, match->session, sizeof place);
  return engine->game->Join(place.address, place.session);
}
void EngineLeave(LanEngine* engine, uint32_t) { engine->game->Leave(); }
void EngineStartMatch(LanEngine* engine) {
  if (LanSession* const session = engine->session()) session->SetState(SessionState::kMatch);
}
int32_t EngineEndMatch(LanEngine* engine) {
  LanSession* const session = engine->session();
  if (!session || !session->IsLeader() || session->state() != SessionState::kMatch) return kFailed;
  session->SetState(SessionState::kAfterMatch);
  return 0;
}

void EngineSearch(LanEngine*, uint32_t, uint32_t, uint32_t, uint32_t most, uint32_t property_count,
                  const PropertyRecord* properties, uint32_t context_count,
                  const ContextRecord* contexts, Ptr<SessionQuery>* query) {
  if (!MayPlayOnline()) {
    *query = new SessionQuery;
    return;
  }
  *query = new LanQuery(
      std::make_unique<LanSearch>(GetPort(), std::min<size_t>(most, LanQuery::kMost),
                                  MakeTerms(property_count, properties, context_count, contexts)));
}

// A new leader counts once the game has heard of it.
bool EngineIsHost(LanEngine* engine) {
  LanMember* const player = engine->session() ? engine->game->Find(GetLocalPlayerId()) : nullptr;
  return player && MemberLeads(player);
}
uint32_t EngineGetMemberCount(LanEngine* engine) {
  return engine->session() ? static_cast<uint32_t>(engine->game->members().size()) : 0;
}
SessionMember* EngineGetMember(LanEngine* engine, uint32_t index) {
  return index < EngineGetMemberCount(engine) ? engine->game->members()[index] : nullptr;
}
SessionMember* EngineFindMember(LanEngine* engine, uint64_t id) {
  return engine->session() ? engine->game->Find(id) : nullptr;
}
SessionMember* EngineGetLocalMember(LanEngine* engine, uint32_t user) {
  return user == 0 ? EngineFindMember(engine, GetLocalPlayerId()) : nullptr;
}

void EngineClearReady(LanEngine* engine) {
  if (LanSession* const session = engine->session()) session->ClearReady();
}
bool EngineIsEveryoneReady(LanEngine* engine) {
  LanSession* const session = engine->session();
  return session && session->IsEveryoneReady();
}

template <class Record>
const Record* FindRecord(const Record* records, size_t count, uint32_t id) {
  const auto* const end = records + count;
  const auto* const found =
      std::find_if(records, end, [&](const Record& record) { return record.id == id; });
  return found == end ? nullptr : found;
}
const ContextRecord* EngineGetContext(LanEngine* engine, uint32_t id) {
  LanSession* const session = engine->session();
  if (!session) return nullptr;
  Copy(session->terms(), engine->contexts, engine->properties);
  return FindRecord(engine->contexts, session->terms().contexts.size(), id);
}
const PropertyRecord* EngineGetProperty(LanEngine* engine, uint32_t id) {
  LanSession* const session = engine->session();
  if (!session) return nullptr;
  Copy(session->terms(), engine->contexts, engine->properties);
  return FindRecord(engine->properties, session->terms().properties.size(), id);
}
void EngineSetProperty(LanEngine* engine, const PropertyRecord* property) {
  if (LanSession* const session = engine->session())
    session->SetProperty(property->id, property->value.int32);
}

SessionState EngineGetState(LanEngine* engine) {
  return engine->session() ? engine->session()->state() : SessionState::kIdle;
}
int32_t EngineQuery(LanEngine* engine, uint32_t what, Be<uint32_t>* value, Be<uint32_t>* size) {
  LanSession* const session = engine->session();
  if (!session || *size != sizeof *value) return kFailed;
  const LanTerms& terms = session->terms();
  if (what == SessionEngine::kPublicPlaces)
    *value = terms.public_places;
  else if (what == SessionEngine::kPrivatePlaces)
    *value = terms.private_places;
  else if (what == SessionEngine::kFilledPublicPlaces)
    *value = static_cast<uint32_t>(terms.players.size());
  else
    return kFailed;
  return 0;
}

GUEST_TABLE(LanEngine, 0, {kUpdate, Fn<EngineUpdate>}, {kHost, Fn<EngineHost>},
            {kJoin, Fn<EngineJoin>}, {kLeave, Fn<EngineLeave>}, {kStartMatch, Fn<EngineStartMatch>},
            {kEndMatch, Fn<EngineEndMatch>}, {kSearch, Fn<EngineSearch>},
            {kIsHost, Fn<EngineIsHost>}, {kGetMemberCount, Fn<EngineGetMemberCount>},
            {kGetMember, Fn<EngineGetMember>}, {kFindMember, Fn<EngineFindMember>},
            {kGetLocalMember, Fn<EngineGetLocalMember>}, {kClearReady, Fn<EngineClearReady>},
            {kIsEveryoneReady, Fn<EngineIsEveryoneReady>}, {kGetContext, Fn<EngineGetContext>},
            {kSetProperty, Fn<EngineSetProperty>}, {kGetProperty, Fn<EngineGetProperty>},
            {kGetState, Fn<EngineGetState>}, {kQuery, Fn<EngineQuery>});

}  // namespace

SessionEngine* MakeLanEngine(SessionEventSink* sink) { return new LanEngine(sink); }

}  // namespace console
