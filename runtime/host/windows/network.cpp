#include "runtime/host/network.h"

#include <winsock2.h>
#include <ws2tcpip.h>

namespace kiv::host {

std::vector<uint32_t> GetBroadcastAddresses() {
  std::vector<uint32_t> addresses;
  const SOCKET socket = ::socket(AF_INET, SOCK_DGRAM, 0);
  if (socket == INVALID_SOCKET) return addresses;
  INTERFACE_INFO interfaces[64];
  DWORD size = 0;
  if (WSAIoctl(socket, SIO_GET_INTERFACE_LIST, nullptr, 0, interfaces, sizeof interfaces, &size,
               nullptr, nullptr) != 0)
    size = 0;
  closesocket(socket);
  for (size_t i = 0; i < size / sizeof *interfaces; ++i) {
    const INTERFACE_INFO& each = interfaces[i];
    if (each.iiFlags & IFF_UP && each.iiFlags & IFF_BROADCAST)
      addresses.push_back(each.iiAddress.AddressIn.sin_addr.s_addr |
                          ~each.iiNetmask.AddressIn.sin_addr.s_addr);
  }
  return addresses;
}

}  // namespace kiv::host
