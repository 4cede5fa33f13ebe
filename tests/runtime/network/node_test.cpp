#include "runtime/network/node.h"

#include <enet/enet.h>
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <span>
#include <thread>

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
    enet_host_service(stranger.host, &event, 50);
    for (const auto& each : node.Take()) dropped |= each.kind == Node::Event::kGone;
  }
  EXPECT_TRUE(dropped);
}

TEST(Node, WhoComesBackHasLeftBefore) {
  Node node(TestPort());
  Stranger player(node);
  const auto connect = [&] {
    ENetPeer* const peer = player.Connect();
    ENetEvent event;
    EXPECT_GT(enet_host_service(player.host, &event, 5000), 0);
    enet_host_flush(player.host);
    return peer;
  };
  ENetPeer* const first = connect();
  ASSERT_EQ(Await(node, Node::Event::kConnected), 0);
  enet_peer_reset(first);  // without a goodbye
  const double start = GetTime();
  connect();
  EXPECT_EQ(Await(node, Node::Event::kGone), 0);
  EXPECT_LT(GetTime() - start, 3);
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
