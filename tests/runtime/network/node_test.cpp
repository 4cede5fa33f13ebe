#include "runtime/network/node.h"

#include <enet/enet.h>
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <set>
#include <span>
#include <thread>
#include <vector>

#include "runtime/host/host.h"

namespace kiv::net {
namespace {

constexpr uint32_t kThisMachine = 0x0100007F;
uint16_t TestPort() {
  return static_cast<uint16_t>(20'000 + kiv::host::GetCurrentProcessId() % 1000 * 10);
}

// Waits for an event and returns how many messages came before it.
int Await(Node& node, Node::Event::Kind kind) {
  int messages = 0;
  for (const double end = GetTime() + 60; GetTime() < end;) {
    for (const auto& event : node.Take()) {
      if (event.kind == kind) return messages;
      messages += event.kind == Node::Event::kReceived;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return -1;
}

TEST(Node, DropsWhoSendsTooMuch) {
  Node node(TestPort()), other(TestPort());
  ASSERT_TRUE(node.is_open() && other.is_open());
  EXPECT_NE(node.port(), other.port());
  const Node::Peer peer = other.Connect({kThisMachine, node.port()});
  ASSERT_EQ(Await(node, Node::Event::kConnected), 0);
  for (int i = 0; i < 100; ++i) other.Send(peer, "hello");
  std::this_thread::sleep_for(std::chrono::milliseconds(100));
  for (int i = 0; i < 2000; ++i) other.Send(peer, "hello");
  const int heard = Await(node, Node::Event::kGone);
  EXPECT_GE(heard, 100);
  EXPECT_LT(heard, 1000);
  EXPECT_GE(Await(other, Node::Event::kGone), 0);
}

// A stranger who uses the library's protocol in ways that the library itself never does.
struct Stranger {
  explicit Stranger(const Node& node) : address{kThisMachine, node.port()} {
    host->checksum = enet_crc32;
  }
  ~Stranger() { enet_host_destroy(host); }

  ENetPeer* Connect() { return enet_host_connect(host, &address, 1, 0); }
  void HearNothing() {
    host->intercept = [](ENetHost*, ENetEvent*) { return 1; };
  }
  // Confirms something that was never sent.
  void Confirm(ENetPeer* peer) {
    ENetProtocol message{};
    message.header.channelID = 0xFF;
    message.header.reliableSequenceNumber = ENET_HOST_TO_NET_16(999);
    enet_peer_queue_acknowledgement(peer, &message, static_cast<uint16_t>(enet_time_get()));
    enet_host_flush(host);
  }

  ENetHost* const host = enet_host_create(&kOwnAddress, 500, 1, 0, 0);
  const ENetAddress address;

 private:
  static constexpr ENetAddress kOwnAddress{0x0200007F, 0};  // as if on another machine
};

TEST(Node, DropsWhoOnlyBeginsMessages) {
  Node node(TestPort());
  Stranger stranger(node);
  ENetPeer* const peer = stranger.Connect();
  ENetEvent event;
  ASSERT_GT(enet_host_service(stranger.host, &event, 5000), 0);
  ASSERT_EQ(event.type, ENET_EVENT_TYPE_CONNECT);
  for (uint16_t i = 2; i < 15'000; ++i) {
    ENetProtocol piece{};  // the first of two
    piece.header.command = ENET_PROTOCOL_COMMAND_SEND_FRAGMENT;
    piece.header.command |= ENET_PROTOCOL_COMMAND_FLAG_ACKNOWLEDGE;
    piece.sendFragment.startSequenceNumber = ENET_HOST_TO_NET_16(i);
    piece.sendFragment.dataLength = ENET_HOST_TO_NET_16(1);
    piece.sendFragment.fragmentCount = piece.sendFragment.totalLength = ENET_HOST_TO_NET_32(2);
    enet_peer_queue_outgoing_command(peer, &piece, enet_packet_create("", 1, 0), 0, 1);
  }
  bool dropped = false;
  for (const double end = GetTime() + 60; GetTime() < end && !dropped;) {
    ENetPacket* const sign = enet_packet_create("", 0, ENET_PACKET_FLAG_UNSEQUENCED);
    if (enet_peer_send(peer, 0, sign) < 0) enet_packet_destroy(sign);
    if (enet_host_service(stranger.host, &event, 50) > 0 && event.type == ENET_EVENT_TYPE_RECEIVE)
      enet_packet_destroy(event.packet);
    for (const auto& each : node.Take()) dropped |= each.kind == Node::Event::kGone;
  }
  EXPECT_TRUE(dropped);
}

TEST(Node, WhoComesBackHasLeftBefore) {
  Node node(TestPort());
  Stranger player(node);
  ENetPeer* const first = player.Connect();
  std::set<Node::Peer> came, gone;
  int refused = 0;
  const auto play_until = [&](const std::function<bool()>& done) {
    for (const double end = GetTime() + 20; !done() && GetTime() < end;) {
      ENetEvent event;
      if (enet_host_service(player.host, &event, 25) > 0) {
        refused += event.type == ENET_EVENT_TYPE_DISCONNECT;
        if (event.type == ENET_EVENT_TYPE_RECEIVE) enet_packet_destroy(event.packet);
      } else {
        ENetPacket* const sign = enet_packet_create("", 0, ENET_PACKET_FLAG_UNSEQUENCED);
        if (enet_peer_send(first, 0, sign) < 0) enet_packet_destroy(sign);
      }
      for (const auto& each : node.Take())
        (each.kind == Node::Event::kGone ? gone : came).insert(each.peer);
    }
  };
  play_until([&] { return came.contains(1); });
  node.KeepRoomFor({node.GetAddress(1)});
  for (int i = 0; i < 20; ++i) player.Connect();  // as others can who send under that address
  play_until([&] { return refused == 13; });
  EXPECT_EQ(came.size(), 8u) << "others need room, too";
  EXPECT_FALSE(gone.contains(1));

  enet_peer_reset(first);  // without a goodbye
  const double left = GetTime();
  std::this_thread::sleep_for(std::chrono::milliseconds(1100));
  player.Connect();
  play_until([&] { return gone.contains(1); });
  EXPECT_LT(GetTime() - left, 3.9) << "or only the silence told";
}

TEST(Node, DropsWhoConfirmsNothing) {
  Node node(TestPort());
  Stranger stranger(node);
  ENetPeer* const peer = stranger.Connect();
  ENetEvent event;
  ASSERT_GT(enet_host_service(stranger.host, &event, 5000), 0);
  enet_host_flush(stranger.host);
  ASSERT_EQ(Await(node, Node::Event::kConnected), 0);
  stranger.HearNothing();
  bool dropped = false;
  for (const double end = GetTime() + 20; !dropped && GetTime() < end;) {
    node.Send(1, std::string(30'000, 'x'));
    stranger.Confirm(peer);
    for (const auto& each : node.Take()) dropped |= each.kind == Node::Event::kGone;
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  EXPECT_TRUE(dropped);
}

TEST(Node, WhoOnlyBeginsConnectionsHasTheirPlacesForAMoment) {
  Node node(TestPort());
  Stranger stranger(node), player(node);
  stranger.HearNothing();
  std::vector<ENetPeer*> begun;
  for (uint16_t place = 0; place < 50; ++place) {
    begun.push_back(stranger.Connect());
    enet_host_flush(stranger.host);
    begun.back()->outgoingPeerID = place;
    begun.back()->outgoingSessionID = 0;
  }
  const auto can_connect = [&] {
    for (ENetPeer* const peer : begun) stranger.Confirm(peer);
    player.Connect();
    ENetEvent event;
    return enet_host_service(player.host, &event, 100) > 0;
  };
  EXPECT_FALSE(can_connect()) << "all places are taken";
  const double end = GetTime() + 20;
  while (!can_connect() && GetTime() < end) continue;
  EXPECT_LT(GetTime(), end);
}

TEST(Node, KeepsRoomForFriends) {
  Node node(TestPort()), player(TestPort());
  const Address place{kThisMachine, node.port()};
  std::vector<std::unique_ptr<Node>> crowd;
  for (int i = 0; i < 8; ++i) {  // as many as may come from one machine
    crowd.push_back(std::make_unique<Node>(static_cast<uint16_t>(TestPort() + i)));
    crowd.back()->Connect(place);
    ASSERT_EQ(Await(node, Node::Event::kConnected), 0);
  }
  player.Connect(place);
  EXPECT_EQ(Await(player, Node::Event::kGone), 0);
  node.KeepRoomFor({{kThisMachine, player.port()}});
  player.Connect(place);
  EXPECT_EQ(Await(node, Node::Event::kConnected), 0);
}

TEST(Node, HasPlacesWhileManyConnectionsAreOnlyBegun) {
  Node node(TestPort()), player(TestPort());
  Stranger stranger(node);
  std::atomic<bool> done{false};
  std::thread crowd([&] {
    while (!done) {
      while (stranger.Connect()) enet_host_flush(stranger.host);
      for (ENetPeer& peer : std::span(stranger.host->peers, stranger.host->peerCount))
        enet_peer_reset(&peer);
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
  });
  std::this_thread::sleep_for(std::chrono::milliseconds(200));
  player.Connect({kThisMachine, node.port()});
  EXPECT_EQ(Await(player, Node::Event::kConnected), 0);
  done = true;
  crowd.join();
}

}  // namespace
}  // namespace kiv::net
