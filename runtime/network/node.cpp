#include "runtime/network/node.h"

#include <enet/enet.h>

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <span>
#include <utility>

#include "guest/turns.h"
#include "runtime/log.h"

namespace kiv::net {
namespace {

constexpr size_t kMostPeers = 16;
constexpr int kMostOfOneMachine = 8;
// Anybody can begin connections under made-up addresses, which never answer. They take up places of
// their own, for a short time, and one machine can't have them all.
constexpr size_t kPlaces = 1000, kMostBegunByOneMachine = 50;
constexpr int kPortsToTry = 20;
// Each side gives signs of life, so that some may get lost. In seconds.
constexpr double kSignTime = 0.25, kLongestSilence = 4;
constexpr double kSilenceOfLeavers = 1;  // before they come back
// How long the library sends something again that isn't confirmed, in milliseconds.
constexpr uint32_t kLongestTry = 4000, kLongestTryOnceConnected = 15'000;
constexpr uint32_t kLongestPause = 500;  // between two such tries
constexpr int kMostGreetings = 6;        // tries before somebody has answered at all
// How many messages of a kilobyte one machine may send in a second; three times as many at once.
// Longer ones count for several. The machine that we connect to also passes on what others send,
// and tells how all players stand after each hand.
constexpr double kOwnRate = 50, kPassedOnRate = 2000;
constexpr double kAtOnce = 3;

// The library reserves memory for any message that a stranger announces. So it only gets this much,
// and anybody who makes it hold more than a game ever does is dropped before others go short. Small
// blocks are never refused, as connections live on them.
constexpr size_t kMostMemory = 64 << 20, kSmallBlock = 1024, kMostHeld = 1 << 20;
constinit std::atomic<size_t> memory_in_use{0};

union alignas(std::max_align_t) BlockHead {
  size_t size;
};
void* ENET_CALLBACK Allocate(size_t size) {
  const size_t whole = size + sizeof(BlockHead);
  if (memory_in_use.fetch_add(whole) + whole <= kMostMemory || size <= kSmallBlock) {
    if (auto* const head = static_cast<BlockHead*>(std::malloc(whole))) {
      head->size = whole;
      return head + 1;
    }
  }
  memory_in_use -= whole;
  return nullptr;
}
void ENET_CALLBACK Free(void* block) {
  if (!block) return;
  auto* const head = static_cast<BlockHead*>(block) - 1;
  memory_in_use -= head->size;
  std::free(head);
}

// How many bytes the library holds for messages that aren't whole yet, or wait for earlier ones,
// and for those to the other machine that it hasn't confirmed.
size_t GetHeld(const ENetPeer* peer) {
  size_t held = 0;
  for (ENetChannel& channel : std::span(peer->channels, peer->channelCount)) {
    for (ENetList* list :
         {&channel.incomingReliableCommands, &channel.incomingUnreliableCommands}) {
      for (auto* each = enet_list_begin(list); each != enet_list_end(list);
           each = enet_list_next(each)) {
        const auto* const message = reinterpret_cast<const ENetIncomingCommand*>(each);
        held += sizeof *message + message->fragmentCount / 8 + message->packet->dataLength;
      }
    }
  }
  for (const ENetList* list : {&peer->sentReliableCommands, &peer->outgoingCommands}) {
    for (auto* each = enet_list_begin(list); each != enet_list_end(list);
         each = enet_list_next(each)) {
      const auto* const message = reinterpret_cast<const ENetOutgoingCommand*>(each);
      held += sizeof *message + message->fragmentLength;
    }
  }
  return held;
}

// The library doubles the pause before each further try, and what was sent later waits for that
// too. So a few lost datagrams would hold a connection up until it is given up.
void ShortenPauses(ENetPeer* peer) {
  ENetList* const sent = &peer->sentReliableCommands;
  for (auto* each = enet_list_begin(sent); each != enet_list_end(sent);
       each = enet_list_next(each)) {
    uint32_t& pause = reinterpret_cast<ENetOutgoingCommand*>(each)->roundTripTimeout;
    pause = std::min(pause, kLongestPause);
  }
  peer->nextTimeout = peer->host->serviceTime;
}

// Whether somebody has only begun a connection. The library itself would wait for as long as they
// confirm messages that there never were.
bool IsGreetedInVain(ENetPeer* peer) {
  ENetList* const sent = &peer->sentReliableCommands;
  return peer->state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT && !enet_list_empty(sent) &&
         reinterpret_cast<ENetOutgoingCommand*>(enet_list_front(sent))->sendAttempts >
             kMostGreetings;
}

bool StartLibrary() {
  constexpr ENetCallbacks kMemory{Allocate, Free, [] {}};
  static const bool started = enet_initialize_with_callbacks(ENET_VERSION, &kMemory) == 0;
  return started;
}

Node::Peer GetId(const ENetPeer* peer) {
  return static_cast<Node::Peer>(reinterpret_cast<uintptr_t>(peer->data));
}
Address GetAddressOf(const ENetPeer* peer) { return {peer->address.host, peer->address.port}; }

}  // namespace

double GetTime() { return static_cast<double>(guest::GetTime()) / 1e9; }

Node::Node(uint16_t port) {
  if (!StartLibrary()) return;
  for (int i = 0; i < kPortsToTry && !host_; ++i) {
    const ENetAddress address{ENET_HOST_ANY, static_cast<uint16_t>(port + i)};
    host_ = enet_host_create(&address, kPlaces, 1, 0, 0);
  }
  if (!host_) {
    LogError("net", "There is no free port for matches from {} on", port);
    return;
  }
  host_->checksum = enet_crc32;  // what isn't meant for us hardly gets past it
  host_->duplicatePeers = kMostBegunByOneMachine;
  host_->maximumPacketSize = kLongest + 64;
  host_->maximumWaitingData = 8 * kLongest;
  thread_ = std::thread(&Node::Run, this);
}

Node::~Node() {
  if (!host_) return;
  running_ = false;
  thread_.join();
  for (auto& [id, connection] : connections_) enet_peer_disconnect_now(connection.peer, 0);
  enet_host_destroy(host_);
}

uint16_t Node::port() const { return host_->address.port; }

void Node::Run() {
  while (running_) {
    enet_uint32 condition = ENET_SOCKET_WAIT_RECEIVE;
    enet_socket_wait(host_->socket, &condition, 5);
    Service();
  }
}

void Node::Service() {
  std::scoped_lock lock(mutex_);
  const double begin = GetTime();
  ENetEvent event;
  while (enet_host_service(host_, &event, 0) > 0) {
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
      if (!event.peer->data) EndOldConnectionsTo(GetAddressOf(event.peer));
      if (!event.peer->data && !HasRoomFor(GetAddressOf(event.peer))) {
        enet_peer_disconnect_now(event.peer, 0);
        continue;
      }
      const Peer id = event.peer->data ? GetId(event.peer) : Add(event.peer, kOwnRate);
      enet_peer_timeout(event.peer, 0, kLongestTryOnceConnected, kLongestTryOnceConnected);
      // It would leave out signs of life while the connection is slow.
      enet_peer_throttle_configure(event.peer, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                   ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);
      connections_[id].heard = GetTime();
      events_.push_back({Event::kConnected, id, ToText(GetAddressOf(event.peer))});
    } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
      Remove(event.peer);
    } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
      std::string data(reinterpret_cast<char*>(event.packet->data), event.packet->dataLength);
      enet_packet_destroy(event.packet);
      const auto connection = connections_.find(GetId(event.peer));
      if (connection != connections_.end())
        Receive(connection->first, connection->second, std::move(data));
    }
  }
  for (const auto& [id, connection] : std::map(connections_))
    if (GetHeld(connection.peer) > kMostHeld)
      Drop(connection.peer, "sends too much, or confirms too little,");
  GiveSigns(begin);
}

void Node::KeepRoomFor(std::vector<Address> friends) {
  std::scoped_lock lock(mutex_);
  friends_ = std::move(friends);
}

// Whoever connects again has left before, and the goodbye may be lost. But anybody can send under
// another's address, so who still gives signs of life hasn't left.
void Node::EndOldConnectionsTo(Address other) {
  const double silent_since = GetTime() - kSilenceOfLeavers;
  for (const auto& [id, connection] : std::map(connections_)) {
    if (GetAddressOf(connection.peer) != other || connection.heard == 0 ||
        connection.heard > silent_since)
      continue;
    Remove(connection.peer);
    enet_peer_disconnect_now(connection.peer, 0);
  }
}

bool Node::HasRoomFor(Address from) const {
  const auto is_here = [&](const auto& each) { return GetAddressOf(each.second.peer) == from; };
  if (std::ranges::count(friends_, from) && std::ranges::none_of(connections_, is_here))
    return true;
  const auto same_machine = std::ranges::count(
      connections_, from.ip, [](const auto& each) { return each.second.peer->address.host; });
  return connections_.size() < kMostPeers && same_machine < kMostOfOneMachine;
}

// Signs of life are empty messages, which may get lost. What has come since `read_until` may not
// have been read yet, and nobody is dropped for that.
void Node::GiveSigns(double read_until) {
  const double now = GetTime();
  if (now - last_sign_ < kSignTime) return;
  if (now - last_sign_ > kLongestSilence) events_.insert(events_.begin(), {Event::kSlept, 0, {}});
  last_sign_ = now;
  for (ENetPeer& peer : std::span(host_->peers, host_->peerCount)) {
    ShortenPauses(&peer);
    if (IsGreetedInVain(&peer)) enet_peer_reset(&peer);
  }
  for (const auto& [id, connection] : std::map(connections_)) {
    if (connection.heard == 0) continue;
    if (read_until - connection.heard > kLongestSilence) {
      Drop(connection.peer, "has fallen silent");
      continue;
    }
    ENetPacket* const sign = enet_packet_create(nullptr, 0, ENET_PACKET_FLAG_UNSEQUENCED);
    if (sign && enet_peer_send(connection.peer, 0, sign) < 0) enet_packet_destroy(sign);
  }
}

void Node::Receive(Peer id, Connection& connection, std::string data) {
  const double now = connection.heard = GetTime();
  connection.allowance =
      std::min(connection.allowance + (now - connection.renewed) * connection.rate,
               connection.rate * kAtOnce);
  connection.renewed = now;
  connection.allowance -= 1 + static_cast<double>(data.size()) / 1024;
  if (connection.allowance < 0) {
    Drop(connection.peer, "sends too much");
  } else if (!data.empty()) {
    events_.push_back({Event::kReceived, id, std::move(data)});
  }
}

Node::Peer Node::Add(ENetPeer* peer, double rate) {
  const Peer id = ++last_;
  peer->data = reinterpret_cast<void*>(uintptr_t{id});
  connections_[id] = {peer, rate, rate * kAtOnce, GetTime(), 0};
  return id;
}

void Node::Remove(ENetPeer* peer) {
  const Peer id = GetId(peer);
  peer->data = nullptr;
  if (connections_.erase(id)) events_.push_back({Event::kGone, id, {}});
}

void Node::Drop(ENetPeer* peer, const char* why) {
  LogWarning("net", "{} {} and is dropped", ToText(GetAddressOf(peer)), why);
  Remove(peer);
  enet_peer_disconnect_now(peer, 0);
}

Node::Peer Node::Connect(Address to) {
  std::scoped_lock lock(mutex_);
  const ENetAddress address{to.ip, to.port};
  ENetPeer* const peer = enet_host_connect(host_, &address, 1, 0);
  if (!peer) return 0;
  enet_peer_timeout(peer, 0, kLongestTry, kLongestTry);
  return Add(peer, kPassedOnRate);
}

void Node::Send(Peer id, std::string_view data) {
  std::scoped_lock lock(mutex_);
  const auto connection = connections_.find(id);
  if (connection == connections_.end()) return;
  ENetPeer* const peer = connection->second.peer;
  ENetPacket* const packet =
      enet_packet_create(data.data(), data.size(), ENET_PACKET_FLAG_RELIABLE);
  const bool sent = packet && enet_peer_send(peer, 0, packet) == 0;
  if (packet && !sent) enet_packet_destroy(packet);
  if (!sent && peer->state == ENET_PEER_STATE_CONNECTED)
    return Drop(peer, "takes no more messages");
  enet_host_flush(host_);
}

void Node::Close(Peer id) {
  std::scoped_lock lock(mutex_);
  const auto connection = connections_.find(id);
  if (connection != connections_.end()) enet_peer_disconnect_later(connection->second.peer, 0);
}

Address Node::GetAddress(Peer id) const {
  std::scoped_lock lock(mutex_);
  const auto connection = connections_.find(id);
  return connection == connections_.end() ? Address{} : GetAddressOf(connection->second.peer);
}

std::vector<Node::Event> Node::Take() {
  std::scoped_lock lock(mutex_);
  return std::exchange(events_, {});
}

}  // namespace kiv::net
