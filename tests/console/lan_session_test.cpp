#include "console/lan_session.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <random>
#include <thread>

#include "runtime/host/host.h"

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

  // As the game's messages are: a number, the size, and something.
  void Say(char word) {
    const char message[] = {0, 1, 0, 5, word};
    session.Send(0, 0, {message, sizeof message});
  }
  std::string Story() { return std::exchange(story, {}); }

  const uint64_t id;
  LanSession session;
  std::string story, heard;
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
  // The first one hosts, the others join.
  void Meet(int count) {
    for (int i = 0; i < count; ++i) {
      machines.push_back(std::make_unique<Machine>(i));
      LanSession& session = machines.back()->session;
      if (i == 0)
        ASSERT_TRUE(session.Host(terms));
      else
        ASSERT_TRUE(session.Join(leader, machines[0]->session.terms().session));
      ASSERT_TRUE(Wait([&] { return AllKnow(i + 1); }));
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
  LanTerms other = terms;
  other.contexts[0].second = 0;
  EXPECT_TRUE(Search(other).empty()) << "a match of another kind";

  for (const auto& machine : machines) machine->session.SetReady(true);
  EXPECT_TRUE(Wait([&] {
    return std::ranges::all_of(machines[1]->session.terms().players, &LanPlayer::is_ready);
  }));
  machines[1]->session.SetState(SessionState::kMatch);
  EXPECT_EQ(machines[1]->session.state(), SessionState::kLobby) << "only who leads can start";
  machines[0]->session.SetState(SessionState::kMatch);
  EXPECT_TRUE(Wait([&] { return machines[2]->session.state() == SessionState::kMatch; }));
  EXPECT_TRUE(Search(terms).empty()) << "nobody can join in the middle";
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

TEST_F(LanSessions, WhoCantJoinIsToldSo) {
  terms.public_places = 2;
  Meet(2);
  Machine late(5), twin(1);
  const uint64_t session = machines[0]->session.terms().session;
  ASSERT_TRUE(late.session.Join(leader, session));
  ASSERT_TRUE(twin.session.Join(leader, session));
  const auto failed = [](Machine& machine) {
    machine.session.Update(machine);
    return machine.story == "state2 failed ";
  };
  EXPECT_TRUE(Wait([&] { return failed(late) && failed(twin); }));
  EXPECT_TRUE(AllKnow(2));
}

// Passes datagrams on between a player and who leads, like a bad radio link does.
class BadLink {
 public:
  BadLink(Address leader, double delay, int lost_of_hundred)
      : leader_(leader), thread_([=, this](std::stop_token stop) {
          std::mt19937 random(1);
          while (!stop.stop_requested()) {
            while (const auto datagram = socket_.Receive()) {
              const bool from_leader = datagram->first == leader_;
              if (!from_leader) player_ = datagram->first;
              if (static_cast<int>(random() % 100) < lost_of_hundred) continue;
              late_.push_back(
                  {GetTime() + delay, from_leader ? player_ : leader_, datagram->second});
            }
            for (; !late_.empty() && late_.front().time <= GetTime(); late_.pop_front())
              socket_.Send(late_.front().to, late_.front().data);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
          }
        }) {}
  Address address() const { return {0x0100007F, kPort}; }

 private:
  static inline const uint16_t kPort = static_cast<uint16_t>(TestPort() + 29);
  struct Late {
    double time;
    Address to;
    std::string data;
  };
  const Address leader_;
  Address player_;
  Datagrams socket_{kPort};
  std::deque<Late> late_;
  std::jthread thread_;
};

TEST_F(LanSessions, ABadLinkLosesNothing) {
  Meet(1);
  BadLink link(leader, 0.1, 5);
  machines.push_back(std::make_unique<Machine>(1));
  ASSERT_TRUE(machines[1]->session.Join(link.address(), machines[0]->session.terms().session));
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
