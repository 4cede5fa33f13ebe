#include "runtime/host/network.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

namespace kiv::host {

std::vector<uint32_t> GetBroadcastAddresses() {
  std::vector<uint32_t> addresses;
  ifaddrs* first = nullptr;
  if (getifaddrs(&first) != 0) return addresses;
  for (const ifaddrs* each = first; each; each = each->ifa_next) {
    if (each->ifa_addr && each->ifa_addr->sa_family == AF_INET && each->ifa_broadaddr &&
        each->ifa_flags & IFF_UP && each->ifa_flags & IFF_BROADCAST)
      addresses.push_back(reinterpret_cast<sockaddr_in*>(each->ifa_broadaddr)->sin_addr.s_addr);
  }
  freeifaddrs(first);
  return addresses;
}

}  // namespace kiv::host
