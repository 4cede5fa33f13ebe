#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "runtime/network/address.h"

namespace kiv::net {

// Single short messages, also to everybody in the local network. They may get lost, and anybody may
// send some.
class Datagrams {
 public:
  static constexpr size_t kLongest = 1450;  // most networks take it whole

  // Several programs may listen at the same port. 0 takes any that is free.
  explicit Datagrams(uint16_t port);
  ~Datagrams();
  Datagrams(const Datagrams&) = delete;

  bool is_open() const { return socket_ >= 0; }

  void Send(Address to, std::string_view data);
  // To all programs that listen at this port, on this machine too.
  void SendToAll(uint16_t port, std::string_view data);
  // Never waits.
  std::optional<std::pair<Address, std::string>> Receive();

 private:
  const intptr_t socket_;
};

}  // namespace kiv::net
