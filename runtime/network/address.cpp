#include "runtime/network/address.h"

#include <enet/enet.h>
#include <fmt/format.h>

namespace kiv::net {

bool Address::IsLoopback() const { return ENET_NET_TO_HOST_32(ip) >> 24 == 127; }

std::string ToText(Address address) {
  const uint32_t ip = ENET_NET_TO_HOST_32(address.ip);
  return fmt::format("{}.{}.{}.{}:{}", ip >> 24, ip >> 16 & 255, ip >> 8 & 255, ip & 255,
                     address.port);
}

}  // namespace kiv::net
