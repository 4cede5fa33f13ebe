// Messages to the player who leads a session, or from the leader to another player; the first byte
// chooses between the two. Each message is one from a sound conversation, with bytes that change it
// from some place on.
#include "console/lan_session.h"

#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <deque>
#include <iterator>
#include <thread>

using namespace console;
using kiv::net::GetTime;
using kiv::net::Node;

namespace {

constexpr uint32_t kThisMachine = 0x0100007F;
constexpr uint16_t kLeaderPort = 27'000, kFollowerPort = 27'100, kStrangerPort = 27'200;
constexpr uint64_t kLeader = 7, kFollower = 8;
constexpr size_t kSessionInHello = 7, kMostMessages = 50;

struct Listener : LanListener {
  void OnState(SessionState, SessionState now, int32_t) override {
    if (now < SessionState::kIdle || now > SessionState::kAfterMatch) __builtin_trap();
  }
  void OnJoined(const LanPlayer& player) override {
    if (player.id == 0 || player.name.empty() || player.name.size() > 15) __builtin_trap();
  }
  void OnLeft(uint64_t) override {}
  void OnNewLeader(uint64_t) override {}
  void OnData(uint64_t, uint64_t, uint32_t, std::string_view data) override {
    while (!data.empty()) {
      const auto size = static_cast<size_t>(static_cast<uint8_t>(data[2]) << 8 |
                                            static_cast<uint8_t>(data[3]));
      if (size < 4 || size > data.size()) __builtin_trap();
      data.remove_prefix(size);
    }
  }
};

// A session, and at the other end of its connection somebody who may send anything.
class Conversation {
 public:
  explicit Conversation(bool leads)
      : session({leads ? kLeader : kFollower, "Somebody", {}, false, "1 2=3"},
                leads ? kLeaderPort : kFollowerPort),
        stranger_(kStrangerPort) {
    if (leads) {
      LanTerms terms;
      terms.public_places = 3;
      terms.contexts = {{0x800A, 1}};
      terms.properties = {{0x10000004, 0}};
      if (!session.Host(terms)) __builtin_trap();
      other_ = stranger_.Connect({kThisMachine, kLeaderPort + 1});
    } else if (!session.Join({kThisMachine, stranger_.port()}, 0)) {
      __builtin_trap();
    }
    Await(Node::Event::kConnected);
  }

  void Update() { session.Update(listener_); }
  void Send(std::string_view message) { stranger_.Send(other_, message); }
  void End() {
    stranger_.Close(other_);
    Await(Node::Event::kGone);
  }
  // Returns what came with it.
  std::string Await(Node::Event::Kind kind) {
    for (const double end = GetTime() + 10; GetTime() < end;) {
      Update();
      std::ranges::move(stranger_.Take(), std::back_inserter(events_));
      while (!events_.empty()) {
        const Node::Event event = std::move(events_.front());
        events_.pop_front();
        other_ = event.peer;
        if (event.kind == kind || event.kind == Node::Event::kGone) return event.data;
      }
      std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    __builtin_trap();
  }

  LanSession session;

 private:
  Listener listener_;
  Node stranger_;
  Node::Peer other_ = 0;
  std::deque<Node::Event> events_;
};

std::vector<std::string> HearSoundMessages() {
  const auto received = Node::Event::kReceived;
  Conversation follower(false);
  const std::string hello = follower.Await(received);
  std::string terms;
  {
    Conversation leader(true);
    std::string to_leader = hello;
    const uint64_t id = __builtin_bswap64(leader.session.terms().session);
    to_leader.replace(kSessionInHello, sizeof id, reinterpret_cast<const char*>(&id), sizeof id);
    leader.Send(to_leader);
    terms = leader.Await(received);
  }
  follower.Send(terms);
  while (follower.session.state() != SessionState::kLobby) follower.Update();
  follower.session.SetReady(true);
  const std::string ready = follower.Await(received);
  follower.session.Send(0, 0, {"\0\1\0\5x", 5});
  return {hello, terms, ready, follower.Await(received)};
}

void Run(std::string_view input, const std::vector<std::string>& messages) {
  const auto take = [&](size_t most) {
    const std::string_view bytes = input.substr(0, most);
    input.remove_prefix(bytes.size());
    return bytes;
  };
  const auto take_byte = [&] {
    const std::string_view byte = take(1);
    return byte.empty() ? size_t{0} : static_cast<uint8_t>(byte[0]);
  };
  const bool leads = take_byte() & 1;
  Conversation conversation(leads);
  const uint64_t id = __builtin_bswap64(conversation.session.terms().session);
  for (size_t i = 0; i < kMostMessages && !input.empty(); ++i) {
    std::string message = messages[take_byte() % messages.size()];
    if (leads && message == messages[0])
      message.replace(kSessionInHello, sizeof id, reinterpret_cast<const char*>(&id), sizeof id);
    const size_t place = take_byte() % message.size();
    const std::string_view changes = take(take_byte() % 32);
    message.resize(std::max(message.size(), place + changes.size()));
    for (size_t k = 0; k < changes.size(); ++k)
      message[place + k] = static_cast<char>(message[place + k] ^ changes[k]);
    conversation.Send(message);
  }
  conversation.End();
}

}  // namespace

// Players' addresses are made up as well, so nothing may leave this process.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
  const int own_network = geteuid() == 0 ? CLONE_NEWNET : CLONE_NEWUSER | CLONE_NEWNET;
  ifreq loopback{};
  loopback.ifr_name[0] = 'l', loopback.ifr_name[1] = 'o';
  loopback.ifr_flags = IFF_UP;
  if (unshare(own_network) != 0 ||
      ioctl(socket(AF_INET, SOCK_DGRAM, 0), SIOCSIFFLAGS, &loopback) != 0)
    __builtin_trap();
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const std::vector<std::string> messages = HearSoundMessages();
  Run({reinterpret_cast<const char*>(data), size}, messages);
  return 0;
}
