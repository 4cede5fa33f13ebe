#include "console/lan_session.h"

#include <enet/enet.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <random>
#include <stdexcept>
#include <thread>

#include "console/lan_search.h"
#include "guest/turns.h"
#include "runtime/host/host.h"
#include "runtime/ui/overlays.h"

namespace console {
namespace {

using kiv::net::Address;
using kiv::net::Datagrams;
using kiv::net::GetTime;

// Test programs may run side by side.
uint16_t TestPort() {
  return static_cast<uint16_t>(30'000 + kiv::host::GetCurrentProcessId() % 1000 * 30);
}

// One player's machine, and what its game hears.
struct Machine : LanListener {
  explicit Machine(int number)
      : id(100u + number),
        session({id, std::string(1, char('A' + number)), {}, false, {}}, TestPort()) {}

  void OnState(SessionState, SessionState now, int32_t result) override {
    story += result ? "failed " : "state" + std::to_string(static_cast<int>(now)) + " ";
  }
  void OnJoined(const LanPlayer& player) override { story += "+" + player.name + " "; }
  void OnLeft(uint64_t player) override { story += std::string("-") + char(player - 35) + " "; }
  void OnNewLeader(uint64_t player) override {
    story += std::string("*") + char(player - 35) + " ";
  }
  void OnData(uint64_t, uint64_t, uint32_t, std::string_view data) override { heard += data[4]; }

  // A message like the game's: a number, the size, and some content.
  void Say(char word) {
    const char message[] = {0, 1, 0, 5, word};
    session.Send(0, 0, {message, sizeof message});
  }
  std::string Story() { return std::exchange(story, {}); }

  const uint64_t id;
  LanSession session;
  std::string story, heard;
};

// A player whose program says hello in a way of its own.
struct Liar {
  explicit Liar(uint64_t id) : player{id, "Liar", {}, false, {}} { player.key = key.public_half(); }

  void SayHello(Address leader, uint64_t session, uint64_t next_leader = 0,
                const std::vector<LanData>& recent = {}, uint16_t version = kVersion) {
    MessageWriter message, pledge;
    message.Carry(uint8_t{0});
    message.Carry(kGreeting);
    message.Carry(version);
    message.Carry(session);
    CarryPlayer(message, player);
    pledge.Carry(next_leader);
    message.Carry(key.Sign(pledge.data()));
    CarryList(message, recent, 1, [&](const LanData& data) { CarryData(message, data); });
    hello = message.data();
    peer = node.Connect(leader);
  }
  void Send(LanData data) {
    MessageWriter message, signed_part;
    CarrySignedPart(signed_part, data);
    if (data.signature.empty()) data.signature = key.Sign(signed_part.data());
    message.Carry(uint8_t{2});
    CarryData(message, data);
    node.Send(peer, message.data());
  }
  void Update() {
    for (const auto& event : node.Take()) {
      if (event.kind == event.kConnected) node.Send(event.peer, std::exchange(hello, {}));
      if (event.kind == event.kReceived) answer = event.data;
    }
  }

  kiv::net::Node node{static_cast<uint16_t>(TestPort() + 10)};
  const kiv::net::SigningKey key;
  LanPlayer player;
  kiv::net::Node::Peer peer = 0;
  std::string hello, answer;
};

class LanSessions : public testing::Test {
 protected:
  LanSessions() {
    terms.public_places = 4;
    terms.contexts = {{0x800A, 1}};
    terms.properties = {{0x10000004, 0}, {0x10000006, 1}};
  }

  bool Wait(const std::function<bool()>& done, double seconds = 20) {
    for (const double end = GetTime() + seconds; GetTime() < end;) {
      for (const auto& machine : machines)
        if (machine) machine->session.Update(*machine);
      if (done()) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return false;
  }
  std::vector<LanSearch::Find> Search(const LanTerms& wanted) {
    LanSearch search(TestPort(), 10, wanted);
    EXPECT_TRUE(Wait([&] { return !search.Update(); }));
    return search.finds();
  }
  // The first one hosts, the others join. A test can't go on without them.
  void Meet(int count) {
    for (int i = 0; i < count; ++i) {
      machines.push_back(std::make_unique<Machine>(i));
      LanSession& session = machines.back()->session;
      if (!(i == 0 ? session.Host(terms)
                   : session.Join(leader, machines[0]->session.terms().session)) ||
          !Wait([&] { return AllKnow(i + 1); }))
        throw std::runtime_error("player " + std::to_string(i) + " doesn't come");
    }
  }
  bool AllKnow(size_t players) {
    return std::ranges::all_of(machines, [&](const auto& machine) {
      return !machine || (machine->session.terms().players.size() == players &&
                          machine->session.state() != SessionState::kJoining);
    });
  }

  const Address leader{0x0100007F, static_cast<uint16_t>(TestPort() + 1)};
  LanTerms terms;
  std::vector<std::unique_ptr<Machine>> machines;
};

TEST_F(LanSessions, PlayersFindEachOtherAndGetReady) {
  Meet(2);
  const auto found = Search(terms);
  ASSERT_EQ(found.size(), 1u);
  machines.push_back(std::make_unique<Machine>(2));
  ASSERT_TRUE(machines[2]->session.Join(found[0].address, found[0].terms.session));
  ASSERT_TRUE(Wait([&] { return AllKnow(3); }));
  EXPECT_EQ(machines[0]->Story(), "state1 +A state3 +B +C ");
  EXPECT_EQ(machines[2]->Story(), "state2 +A +B +C state3 ");
  LanTerms other = terms, stricter = terms;
  other.contexts[0].second = 0;
  EXPECT_TRUE(Search(other).empty()) << "a match of another kind";
  stricter.properties[0].second = 1;
  EXPECT_TRUE(Search(stricter).empty()) << "with other rules";

  EXPECT_TRUE(std::ranges::none_of(machines[1]->session.terms().players, &LanPlayer::is_ready));
  const auto ready = [&] {
    return std::ranges::count_if(machines[1]->session.terms().players, &LanPlayer::is_ready);
  };
  for (const auto& machine : machines) machine->session.SetReady(true);
  EXPECT_TRUE(Wait([&] { return ready() == 3; }));
  machines[2]->session.SetReady(false);
  EXPECT_TRUE(Wait([&] { return ready() == 2; }));
  machines[2]->session.SetReady(true);
  EXPECT_TRUE(Wait([&] { return machines[0]->session.IsEveryoneReady() && ready() == 3; }));
  machines[0]->session.ClearReady();
  EXPECT_FALSE(machines[0]->session.IsEveryoneReady()) << "a match would begin at once";
  machines[1]->session.SetState(SessionState::kMatch);
  EXPECT_EQ(machines[1]->session.state(), SessionState::kLobby) << "only who leads can start";
  machines[0]->session.SetState(SessionState::kMatch);
  EXPECT_TRUE(Wait([&] { return machines[2]->session.state() == SessionState::kMatch; }));
  EXPECT_TRUE(Search(terms).empty()) << "nobody can join in the middle";
  machines[0]->session.SetState(SessionState::kAfterMatch);
  EXPECT_TRUE(Wait([&] { return machines[2]->session.state() == SessionState::kLobby; }));
}

TEST_F(LanSessions, MatchesThatDontExistHideNone) {
  Meet(1);
  Datagrams questions(TestPort());
  const ENetSocket stranger = enet_socket_create(ENET_SOCKET_TYPE_DATAGRAM);
  const ENetAddress another_machine{0x0200007F, 0};
  ASSERT_EQ(enet_socket_bind(stranger, &another_machine), 0);
  LanTerms made_up = machines[0]->session.terms();
  LanSearch search(TestPort(), 10, terms);
  EXPECT_TRUE(Wait([&] {
    const bool goes_on = search.Update();
    while (const auto question = questions.Receive()) {  // the stranger answers first
      const ENetAddress to{question->first.ip, question->first.port};
      for (int i = 0; i < 30; ++i, ++made_up.session) {
        std::string answer = AnswerSearch(question->second, made_up, 1);
        ENetBuffer buffer;
        buffer.data = answer.data();
        buffer.dataLength = answer.size();
        enet_socket_send(stranger, &to, &buffer, 1);
      }
    }
    return !goes_on;
  }));
  enet_socket_destroy(stranger);
  EXPECT_EQ(search.finds().size(), 3u);
  EXPECT_TRUE(std::ranges::count(search.finds(), leader, &LanSearch::Find::address));
}

TEST_F(LanSessions, AllHearEverythingInTheSameOrder) {
  Meet(3);
  for (char word = 'a'; word <= 'z'; ++word)
    for (const auto& machine : machines) machine->Say(word);
  EXPECT_TRUE(Wait([&] {
    return std::ranges::all_of(machines, [](const auto& each) { return each->heard.size() == 78; });
  }));
  EXPECT_EQ(machines[0]->heard, machines[1]->heard);
  EXPECT_EQ(machines[0]->heard, machines[2]->heard);

  machines[2] = nullptr;
  ASSERT_TRUE(Wait([&] { return AllKnow(2); }));
  machines[2] = std::make_unique<Machine>(2);
  ASSERT_TRUE(machines[2]->session.Join(leader, machines[0]->session.terms().session));
  ASSERT_TRUE(Wait([&] { return AllKnow(3); }));
  machines[2]->Say('!');
  EXPECT_TRUE(Wait([&] { return machines[1]->heard.ends_with('!'); }, 3)) << "who comes back";
}

TEST_F(LanSessions, TheNextPlayerLeadsWhenTheFirstIsGone) {
  Meet(4);
  for (const auto& machine : machines) machine->Story();
  machines[3]->Say('1');
  machines[0] = nullptr;
  machines[3]->Say('2');
  machines[2]->Say('3');
  ASSERT_TRUE(Wait([&] {
    return AllKnow(3) && std::all_of(machines.begin() + 1, machines.end(),
                                     [](const auto& each) { return each->heard.size() >= 3; });
  }));
  for (int i = 1; i < 4; ++i) {
    EXPECT_EQ(machines[i]->Story(), "-A *B ");
    std::ranges::sort(machines[i]->heard);
    EXPECT_EQ(machines[i]->heard, "123") << "nothing is lost, and nothing counts twice";
  }
  EXPECT_TRUE(machines[1]->session.IsLeader());
  machines[1] = nullptr;
  machines[2] = nullptr;
  ASSERT_TRUE(Wait([&] { return AllKnow(1); }));
  EXPECT_TRUE(machines[3]->session.IsLeader());
}

TEST_F(LanSessions, WhoHasSleptForTooLongIsOutAndNotTheLastOneThere) {
  guest::TakeTurns(true);  // so that time stands still,
  Meet(3);
  for (const auto& machine : machines) machine->Story();
  guest::TakeTurns(false);  // and then jumps
  const auto is_out = [](const auto& machine) { return !machine->story.empty(); };
  EXPECT_TRUE(Wait([&] { return std::ranges::all_of(machines, is_out); }));
  for (const auto& machine : machines) EXPECT_EQ(machine->Story(), "failed ");
}

TEST_F(LanSessions, WhoCantJoinIsToldSo) {
  terms.public_places = 2;
  Meet(2);
  Machine late(5), twin(1);
  const uint64_t session = machines[0]->session.terms().session;
  kiv::ui::TakeNotices();
  ASSERT_TRUE(late.session.Join(leader, session));
  ASSERT_TRUE(twin.session.Join(leader, session));
  const auto failed = [](Machine& machine) {
    machine.session.Update(machine);
    return machine.story == "state2 failed ";
  };
  EXPECT_TRUE(Wait([&] { return failed(late) && failed(twin); }));
  EXPECT_EQ(kiv::ui::TakeNotices().size(), 1u) << "that a copy is the same player";
  EXPECT_TRUE(AllKnow(2));
  Liar old(9);
  old.SayHello(leader, session, 0, {}, kVersion - 1);
  EXPECT_TRUE(Wait([&] {
    old.Update();
    return old.answer == std::string("\4\0", 2);
  })) << "that this is another version";
}

TEST_F(LanSessions, NobodySpeaksForAnotherToANewLeader) {
  Meet(3);
  const LanTerms before = machines[0]->session.terms();
  Liar liar(103), thief(machines[2]->id);
  liar.SayHello(leader, before.session);
  ASSERT_TRUE(Wait([&] {
    liar.Update();
    return AllKnow(4);
  }));
  // They are there before the player whose place one of them wants.
  const LanPlayer& next = before.players[1];
  const LanData lie{machines[0]->id, 0, 1, 0, std::string("\0\1\0\5x", 5)};
  liar.SayHello(next.address, before.session, next.id, {lie});
  thief.SayHello(next.address, before.session, next.id);
  ASSERT_TRUE(Wait([&] {
    liar.Update();
    thief.Update();
    return liar.hello.empty() && thief.hello.empty();
  }));
  Wait([] { return false; }, 0.2);
  machines[0] = nullptr;
  ASSERT_TRUE(Wait([&] { return AllKnow(3); }));
  machines[2]->Say('y');
  EXPECT_TRUE(Wait([&] { return !machines[1]->heard.empty() && !machines[2]->heard.empty(); }));
  EXPECT_EQ(machines[1]->heard + machines[2]->heard, "yy");
}

TEST_F(LanSessions, WhatIsNotSignedReachesNobody) {
  Meet(2);
  Liar liar(102);
  liar.SayHello(leader, machines[0]->session.terms().session);
  ASSERT_TRUE(Wait([&] {
    liar.Update();
    return AllKnow(3);
  }));
  liar.Send({102, 0, 1, 0, std::string("\0\1\0\5x", 5), std::string(15'000, 'y')});
  EXPECT_TRUE(Wait([&] { return AllKnow(2); })) << "who sends such a thing is dropped";
  EXPECT_EQ(machines[0]->heard + machines[1]->heard, "");
}

TEST_F(LanSessions, WhoComesAndGoesPartsNobody) {
  terms.public_places = 6;
  Meet(2);
  const uint64_t session = machines[0]->session.terms().session;
  std::vector<std::unique_ptr<Liar>> visitors;
  for (uint64_t id = 200; id < 207; ++id) {
    Liar& visitor = *visitors.emplace_back(std::make_unique<Liar>(id));
    visitor.player.results = std::string(1000, 'x');
    visitor.SayHello(leader, session);
  }
  const double end = GetTime() + 3;
  Wait([&] {
    for (const auto& visitor : visitors) {
      visitor->Update();
      if (!visitor->hello.empty() || std::exchange(visitor->answer, {}).empty()) continue;
      visitor->node.Close(visitor->peer);
      visitor->player.id += 10;
      visitor->SayHello(leader, session);
    }
    return GetTime() > end;
  });
  visitors.clear();
  EXPECT_TRUE(Wait([&] { return AllKnow(2); }));
  EXPECT_FALSE(machines[1]->session.IsLeader());
}

TEST_F(LanSessions, TheLobbyComesAfterAMatchWhateverTheLeaderDoes) {
  Meet(3);
  for (const auto state : {SessionState::kMatch, SessionState::kAfterMatch})
    machines[0]->session.SetState(state);
  const auto stuck = std::move(machines[0]);  // but its connections are kept alive
  EXPECT_TRUE(Wait([&] {
    return machines[1]->session.IsLeader() &&
           machines[2]->session.state() == SessionState::kLobby && AllKnow(2);
  }));
}

TEST_F(LanSessions, ALeaderWhoNeverStopsHoldsNobodyUp) {
  Meet(2);
  for (int32_t i = 2; i < 1000; ++i) machines[0]->session.SetProperty(0x10000006, i);
  Machine& guest = *machines[1];
  const auto value = [&] { return guest.session.terms().properties[1].second; };
  guest.Story();
  for (const double end = GetTime() + 20; guest.story.empty() && GetTime() < end;) {
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    const int32_t before = value();
    guest.session.Update(guest);
    EXPECT_LE(value(), before + 1) << "one change in each frame";
  }
  EXPECT_EQ(guest.Story(), "failed ");
}

TEST_F(LanSessions, ACrowdKeepsNobodyFromTheNextLeader) {
  Meet(3);
  const Address next = machines[0]->session.terms().players[1].address;
  kiv::net::Node crowd(static_cast<uint16_t>(TestPort() + 10));
  for (int i = 0; i < 30; ++i) crowd.Connect(next);
  const auto push = [&] {
    for (const auto& event : crowd.Take())
      if (event.kind == event.kGone) crowd.Connect(next);
    return false;
  };
  Wait(push, 0.3);
  machines[0] = nullptr;
  EXPECT_TRUE(Wait([&] { return push() || AllKnow(2); }));
}

// Stands between a player and all others, like a bad radio link.
class BadLink {
 public:
  BadLink(int number, Address leader, double delay = 0, int lost_of_hundred = 0)
      : entry_(static_cast<uint16_t>(TestPort() + 29 - number)),
        leader_(leader),
        delay_(delay),
        lost_of_hundred_(lost_of_hundred),
        thread_([this](std::stop_token stop) { Run(stop); }) {}

  // Where the player finds the leader.
  Address entry() const { return {0x0100007F, entry_}; }
  // Whether nothing comes from the leader.
  void Cut(bool cut = true) { is_cut_ = cut; }

 private:
  struct Late {
    double time;
    Datagrams* by;
    Address to;
    std::string data;
  };

  void Run(const std::stop_token& stop) {
    std::mt19937 random(1);
    std::deque<Late> late;
    const auto pass = [&](Datagrams* by, Address to, std::string data) {
      if (static_cast<int>(random() % 100) >= lost_of_hundred_)
        late.push_back({GetTime() + delay_, by, to, std::move(data)});
    };
    Address player;
    // The player sees each of the others at a socket of its own.
    std::map<uint16_t, std::unique_ptr<Datagrams>> others;
    others[leader_.port] = std::make_unique<Datagrams>(entry_);
    while (!stop.stop_requested()) {
      while (auto datagram = outside_.Receive()) {
        auto& [from, data] = *datagram;
        if (is_cut_ && from == leader_) continue;
        auto& other = others[from.port];
        if (!other) other = std::make_unique<Datagrams>(0);
        pass(other.get(), player, std::move(data));
      }
      for (const auto& [port, other] : others) {
        while (auto datagram = other->Receive()) {
          player = datagram->first;
          pass(&outside_, {leader_.ip, port}, std::move(datagram->second));
        }
      }
      for (; !late.empty() && late.front().time <= GetTime(); late.pop_front())
        late.front().by->Send(late.front().to, late.front().data);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }

  const uint16_t entry_;
  const Address leader_;
  const double delay_;
  const int lost_of_hundred_;
  Datagrams outside_{0};
  std::atomic<bool> is_cut_{false};
  std::jthread thread_;
};

TEST_F(LanSessions, ABadLinkLosesNothing) {
  Meet(1);
  BadLink link(0, leader, 0.1, 5);
  machines.push_back(std::make_unique<Machine>(1));
  ASSERT_TRUE(machines[1]->session.Join(link.entry(), machines[0]->session.terms().session));
  ASSERT_TRUE(Wait([&] { return AllKnow(2); }));
  std::string said;
  for (int i = 0; i < 100; ++i) {
    said += static_cast<char>('a' + i % 26);
    machines[i % 2]->Say(said.back());
    Wait([] { return false; }, 0.01);
  }
  EXPECT_TRUE(
      Wait([&] { return machines[0]->heard.size() == 100 && machines[1]->heard.size() == 100; }));
  EXPECT_EQ(machines[0]->heard, machines[1]->heard);
  EXPECT_EQ(machines[0]->session.terms().players.size(), 2u);
}

TEST_F(LanSessions, AfterAMomentWithoutALinkAllGoesOnAtOnce) {
  Meet(1);
  BadLink link(0, leader);
  link.Cut();
  machines.push_back(std::make_unique<Machine>(1));
  ASSERT_TRUE(machines[1]->session.Join(link.entry(), machines[0]->session.terms().session));
  Wait([] { return false; }, 1.6);
  link.Cut(false);
  EXPECT_TRUE(Wait([&] { return AllKnow(2); }, 1.5));
}

TEST_F(LanSessions, AllHearWhatADyingLeaderToldToOnlyOne) {
  Meet(1);
  BadLink links[] = {{0, leader}, {1, leader}};
  for (const Address way : {links[0].entry(), leader, links[1].entry()}) {
    machines.push_back(std::make_unique<Machine>(static_cast<int>(machines.size())));
    ASSERT_TRUE(machines.back()->session.Join(way, machines[0]->session.terms().session));
    ASSERT_TRUE(Wait([&] { return AllKnow(machines.size()); }));
  }
  for (BadLink& link : links) link.Cut();
  machines[0]->Say('1');
  machines[3]->Say('2');
  ASSERT_TRUE(Wait([&] { return machines[2]->heard == "12"; }));
  EXPECT_EQ(machines[1]->heard + machines[3]->heard, "");
  machines[0] = nullptr;
  machines[1]->Say('3');
  const auto heard_all = [](const auto& machine) { return !machine || machine->heard.size() == 3; };
  ASSERT_TRUE(Wait([&] { return AllKnow(3) && std::ranges::all_of(machines, heard_all); }));
  EXPECT_TRUE(machines[1]->session.IsLeader());
  for (int i = 1; i < 4; ++i) EXPECT_EQ(machines[i]->heard, "123");
}

TEST_F(LanSessions, WhoComesLaterHearsNothingOfWhatWasSaidBefore) {
  Meet(2);
  machines[0]->Say('x');
  ASSERT_TRUE(Wait([&] { return machines[1]->heard == "x"; }));
  machines.push_back(std::make_unique<Machine>(2));
  ASSERT_TRUE(machines[2]->session.Join(leader, machines[0]->session.terms().session));
  ASSERT_TRUE(Wait([&] { return AllKnow(3); }));
  machines[0] = nullptr;
  ASSERT_TRUE(Wait([&] { return AllKnow(2); }));
  EXPECT_EQ(machines[2]->heard, "");
}

TEST_F(LanSessions, StrangersDontDisturb) {
  Meet(2);
  std::mt19937 random(7);
  Datagrams stranger(0);
  kiv::net::Node flood(static_cast<uint16_t>(TestPort() + 20)), babble(flood.port() + 1);
  const auto flooder = flood.Connect(leader), babbler = babble.Connect(leader);
  const double end = GetTime() + 2;
  Wait([&] {
    std::string bytes(random() % 200, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random());
    stranger.Send(leader, bytes);
    stranger.Send({leader.ip, TestPort()}, bytes);
    for (int i = 0; i < 20; ++i) flood.Send(flooder, bytes);
    babble.Send(babbler, bytes);
    return GetTime() > end;
  });
  machines[1]->Say('x');
  EXPECT_TRUE(Wait([&] { return machines[0]->heard == "x" && machines[1]->heard == "x"; }));
  EXPECT_EQ(machines[0]->session.terms().players.size(), 2u);
}

}  // namespace
}  // namespace console
