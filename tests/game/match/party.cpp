#include "tests/game/match/party.h"

#include <algorithm>
#include <utility>

#include "console/statistics.h"
#include "game/app/class_registration.h"
#include "game/board/match_messages.h"
#include "game/match/match_rules.h"

namespace tests {

using namespace tavrin;
using console::SessionEventSink;
using console::SessionMember;
using console::SessionState;

namespace {

constinit Party* party = nullptr;
constexpr title::Global<Be<uint64_t>> kOwnId{0x8270A708};

struct PartyMember : Extends<PartyMember, SessionMember> {
  explicit PartyMember(int machine) : machine(machine) { name.data()[0] = char16_t('A' + machine); }
  Be<int32_t> machine;
  Be<bool> is_ready;
  WideText<16> name;
  Be<int32_t> result = -1;  // for the leaderboard
};

}  // namespace

struct PartyEngine : Extends<PartyEngine, console::SessionEngine> {
  PartyEngine(SessionEventSink* sink, int machine) : Extends(sink), machine(machine) {}
  Be<int32_t> machine;
  console::PropertyRecord property;

  static uint64_t GetId(PartyMember* member) { return 100u + member->machine; }
  static const WideUnit* GetName(PartyMember* member) { return member->name.c_str(); }
  static bool IsReady(PartyMember* member) { return member->is_ready; }
  static void SetReady(PartyMember* member, bool is_ready) { member->is_ready = is_ready; }
  static bool HasSkill(PartyMember*) { return true; }
  static void WriteStats(PartyMember* member, uint32_t, const console::StatsWriteView* view) {
    member->result = +view->properties[0].value.int32;
  }
  static void Send(PartyMember* from, SessionMember*, const void* data, uint32_t size, uint32_t) {
    party->Send(from->machine, data, size);
  }

  static Party::Machine& Get(PartyEngine* engine) { return party->machines_[engine->machine]; }
  static void Update(PartyEngine* engine) {
    for (const auto& event : std::exchange(Get(engine).events, {})) event(Get(engine));
  }
  static bool IsHost(PartyEngine* engine) { return Get(engine).members.front() == engine->machine; }
  static uint32_t GetMemberCount(PartyEngine* engine) {
    return static_cast<uint32_t>(Get(engine).members.size());
  }
  static SessionMember* GetMember(PartyEngine* engine, uint32_t i) {
    const auto& members = Get(engine).members;
    return i < members.size() ? party->machines_[members[i]].member : nullptr;
  }
  static SessionMember* GetLocalMember(PartyEngine* engine, uint32_t) { return Get(engine).member; }
  static SessionState GetState(PartyEngine* engine) { return Get(engine).state; }
  static bool IsEveryoneReady(PartyEngine* engine) {
    return std::ranges::all_of(Get(engine).members, [](int machine) {
      return static_cast<PartyMember*>(party->machines_[machine].member)->is_ready;
    });
  }
  static int32_t EndMatch(PartyEngine* engine) {
    if (Get(engine).state != SessionState::kMatch) return -1;
    party->SetState(SessionState::kAfterMatch);
    return 0;
  }
  static const console::PropertyRecord* GetProperty(PartyEngine* engine, uint32_t id) {
    engine->property =
        MakeProperty(id, id == kJunkProperty ? !party->terms_.junk : party->terms_.speed);
    return &engine->property;
  }
  // Four places, and one more for friends.
  static int32_t Query(PartyEngine* engine, uint32_t what, Be<uint32_t>* value, Be<uint32_t>*) {
    *value = what == kPublicPlaces ? 4u : what == kPrivatePlaces ? 1u : GetMemberCount(engine);
    return 0;
  }
};

namespace {
GUEST_TABLE(PartyMember, 0, {kGetId, Fn<PartyEngine::GetId>}, {kGetName, Fn<PartyEngine::GetName>},
            {kIsReady, Fn<PartyEngine::IsReady>}, {kSetReady, Fn<PartyEngine::SetReady>},
            {kHasSkill, Fn<PartyEngine::HasSkill>}, {kSend, Fn<PartyEngine::Send>},
            {kWriteStats, Fn<PartyEngine::WriteStats>});
}
GUEST_TABLE(PartyEngine, 0, {kUpdate, Fn<PartyEngine::Update>}, {kIsHost, Fn<PartyEngine::IsHost>},
            {kGetMemberCount, Fn<PartyEngine::GetMemberCount>},
            {kGetMember, Fn<PartyEngine::GetMember>},
            {kGetLocalMember, Fn<PartyEngine::GetLocalMember>},
            {kGetState, Fn<PartyEngine::GetState>}, {kEndMatch, Fn<PartyEngine::EndMatch>},
            {kIsEveryoneReady, Fn<PartyEngine::IsEveryoneReady>}, {kQuery, Fn<PartyEngine::Query>},
            {kGetProperty, Fn<PartyEngine::GetProperty>});

Party::Party(int machines, const Terms& terms) : terms_(terms) {
  party = this;
  RegisterClasses();
  for (int i = 0; i < machines; ++i) {
    const RefPtr<MatchSession> session = new MatchSession;
    session->engine = new PartyEngine(session.get(), i);
    session->board = new PlayBoard;
    session->Start();
    machines_.push_back({session, new PartyMember(i), session->board});
    members_.push_back(i);
  }
  for (int i = 0; i < machines; ++i)
    TellAll([this, i](Machine& machine) {
      machine.members.push_back(i);
      machine.session->Tell(SessionEventSink::kOnJoined, machines_[i].member);
    });
  Frame();
}

Party::~Party() {
  SetEventListener(nullptr);
  for (Machine& machine : machines_) {
    machine.board->Delete(1);
    delete static_cast<PartyMember*>(machine.member);
  }
}

MatchSession* Party::Use(int machine) {
  *kOwnId = 100u + machine;
  SetEventListener(machines_[machine].session.get());
  return machines_[machine].session.get();
}

MatchPlayerRecord* Party::Player(int machine, int player) {
  for (MatchPlayerRecord* record : machines_[machine].session->players)
    if (record->player_id == 100u + player) return record;
  return nullptr;
}

void Party::Post(int machine, RefPtr<NumberedMessage> message) {
  Use(machine);
  PostToListener(message.get());
}
void Party::PostHand(int machine, int32_t points, uint16_t junk) {
  const RefPtr<HandScoredMessage> hand = new HandScoredMessage(points);
  for (int i = 0; i < 5; ++i) hand->cards.push_back({CardValue::kTen + i, 1});
  hand->chain_level = uint16_t{1};
  hand->junk_rows = junk;
  Post(machine, hand);
}
void Party::Send(int machine, const void* data, uint32_t size) {
  const auto* const bytes = static_cast<const uint8_t*>(data);
  TellAll([this, machine, packet = std::vector(bytes, bytes + size)](Machine& to) {
    auto* const copy = static_cast<uint8_t*>(TrackedNew(packet.size()));
    std::ranges::copy(packet, copy);
    to.session->Tell(SessionEventSink::kOnData, machines_[machine].member, nullptr, 0u, copy,
                     static_cast<uint32_t>(packet.size()));
    TrackedDelete(copy);
  });
}

void Party::Frame() {
  SetEventListener(nullptr);
  world_.Frame();
  for (int machine : std::vector(members_))
    if (!machines_[machine].is_slow) Use(machine)->Update(0);
}

void Party::StartRound() {
  SetState(SessionState::kMatch);
  Frame();
  for (int machine : members_) Use(machine)->SetPlayState(PlayState::kReady);
  Frames(4);
  for (int machine : members_) Use(machine)->SetPlayState(PlayState::kPlaying);
  Frames(2);
}

void Party::Leave(int machine) {
  const bool led = members_.front() == machine;
  std::erase(members_, machine);
  TellAll([this, machine](Machine& to) {
    std::erase(to.members, machine);
    to.session->Tell(SessionEventSink::kOnLeft, machines_[machine].member);
  });
  if (led)
    TellAll([leader = machines_[members_.front()].member](Machine& to) {
      to.session->Tell(SessionEventSink::kOnNewHost, leader);
    });
}

void Party::TellStatistics() {
  for (int member : members_)
    machines_[member].events.push_back([](Machine& machine) {
      static_cast<PartyMember*>(machine.member)->result = -1;
      machine.session->Tell(SessionEventSink::kOnStatistics, machine.member);
    });
}
int32_t Party::Result(int player) const {
  return static_cast<const PartyMember*>(machines_[player].member)->result;
}

void Party::TellAll(const Event& event) {
  for (int machine : members_) machines_[machine].events.push_back(event);
}

void Party::SetState(SessionState next) {
  const SessionState before = next == SessionState::kMatch ? next : state_;
  state_ = next;
  TellAll([before, next](Machine& to) {
    to.state = next;
    to.session->Tell(SessionEventSink::kOnState, before, next, 0);
  });
}

}  // namespace tests
