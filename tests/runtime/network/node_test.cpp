#include "runtime/network/node.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "runtime/host/host.h"

namespace kiv::net {
namespace {

constexpr uint32_t kThisMachine = 0x0100007F;
uint16_t TestPort() {
  return static_cast<uint16_t>(20'000 + kiv::host::GetCurrentProcessId() % 1000 * 10);
}

// Waits for an event and answers how many messages came before it.
int Await(Node& node, Node::Event::Kind kind) {
  int messages = 0;
  for (const double end = GetTime() + 10; GetTime() < end;) {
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

}  // namespace
}  // namespace kiv::net
