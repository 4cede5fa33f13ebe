#pragma once

#include <cstdint>
#include <string>

namespace kiv::net {

// A place in the local network.
struct Address {
  uint32_t ip = 0;  // as it travels
  uint16_t port = 0;

  bool operator==(const Address&) const = default;
  // Whether only programs of the same machine can reach it.
  bool IsLoopback() const;
};
std::string ToText(Address address);

}  // namespace kiv::net
