#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "runtime/network/address.h"

struct _ENetHost;
struct _ENetPeer;

namespace kiv::net {

// Seconds on a clock that goes on while the game is paused, or the machine sleeps.
double GetTime();

// One end of connections to other machines. What is sent arrives whole and in order, or the
// connection ends, some seconds after the other machine has fallen silent. A thread of its own
// keeps connections alive while the caller is busy. Anybody who sends more than a game ever does is
// dropped.
class Node {
 public:
  using Peer = uint32_t;  // from 1 on, each used once

  struct Event {
    // kSlept: this machine gave no signs of life for so long that the others have dropped it. It
    // comes before anything that follows from that.
    enum Kind { kConnected, kReceived, kGone, kSlept } kind;
    Peer peer;         // 0 of kSlept
    std::string data;  // of kConnected the address as a text
  };

  static constexpr size_t kLongest = 32 * 1024;  // of what is sent at once, in bytes

  // Uses the first free port from this one on.
  explicit Node(uint16_t port);
  // Tells the others.
  ~Node();
  Node(const Node&) = delete;

  bool is_open() const { return host_ != nullptr; }
  uint16_t port() const;

  // kConnected or kGone follows later. Returns 0 when there are too many connections.
  Peer Connect(Address to);
  void Send(Peer peer, std::string_view data);
  // Once everything is sent.
  void Close(Peer peer);
  Address GetAddress(Peer peer) const;
  // Each of these can always connect, however many others do.
  void KeepRoomFor(std::vector<Address> friends);

  // What has happened since the last call.
  std::vector<Event> Take();

 private:
  struct Connection {
    _ENetPeer* peer;
    double rate;       // messages that it may send in a second
    double allowance;  // and that it may still send now
    double renewed;    // when that was reckoned, in seconds
    double heard;      // when the other machine last gave a sign of life; 0 before it has answered
  };

  void Run();
  void Service();
  void GiveSigns(double read_until);
  void Receive(Peer id, Connection& connection, std::string data);
  Peer Add(_ENetPeer* peer, double rate);
  void Remove(_ENetPeer* peer);
  void Drop(_ENetPeer* peer, const char* why);
  void EndOldConnectionsTo(Address other);
  bool HasRoomFor(Address from) const;

  _ENetHost* host_ = nullptr;
  mutable std::mutex mutex_;  // of all that follows, and of the host
  std::map<Peer, Connection> connections_;
  std::vector<Event> events_;
  std::vector<Address> friends_;
  Peer last_ = 0;
  double last_sign_ = GetTime();
  std::atomic<bool> running_{true};
  std::thread thread_;
};

}  // namespace kiv::net
