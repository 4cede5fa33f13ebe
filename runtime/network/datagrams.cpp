#include "runtime/network/datagrams.h"

#include <enet/enet.h>

#include <vector>

#include "runtime/flags.h"
#include "runtime/host/network.h"
#include "runtime/log.h"

namespace kiv::net {
namespace {

cvar::Flag<std::string> network_broadcast{"network_broadcast", "Network",
                                          "The address at which matches are looked for; empty for "
                                          "all networks of this machine",
                                          ""};
constexpr const char* kThisMachine = "127.255.255.255";

intptr_t Open(uint16_t port) {
  if (enet_initialize() != 0) return -1;
  const ENetSocket socket = enet_socket_create(ENET_SOCKET_TYPE_DATAGRAM);
  if (socket == ENET_SOCKET_NULL) return -1;
  enet_socket_set_option(socket, ENET_SOCKOPT_NONBLOCK, 1);
  enet_socket_set_option(socket, ENET_SOCKOPT_BROADCAST, 1);
  enet_socket_set_option(socket, ENET_SOCKOPT_REUSEADDR, 1);
  const ENetAddress address{ENET_HOST_ANY, port};
  if (enet_socket_bind(socket, &address) == 0) return static_cast<intptr_t>(socket);
  LogError("net", "Can't listen at port {}", port);
  enet_socket_destroy(socket);
  return -1;
}

}  // namespace

Datagrams::Datagrams(uint16_t port) : socket_(Open(port)) {}
Datagrams::~Datagrams() {
  if (is_open()) enet_socket_destroy(static_cast<ENetSocket>(socket_));
}

void Datagrams::Send(Address to, std::string_view data) {
  if (!is_open() || data.size() > kLongest) return;
  const ENetAddress address{to.ip, to.port};
  ENetBuffer buffer;
  buffer.data = const_cast<char*>(data.data());
  buffer.dataLength = data.size();
  enet_socket_send(static_cast<ENetSocket>(socket_), &address, &buffer, 1);
}

void Datagrams::SendToAll(uint16_t port, std::string_view data) {
  const std::string wanted = network_broadcast;
  std::vector<uint32_t> all;
  if (wanted.empty()) all = host::GetBroadcastAddresses();
  for (const std::string& name : {wanted, std::string(kThisMachine)}) {
    ENetAddress address{};
    if (!name.empty() && enet_address_set_host_ip(&address, name.c_str()) == 0)
      all.push_back(address.host);
  }
  for (const uint32_t address : all) Send({address, port}, data);
}

std::optional<std::pair<Address, std::string>> Datagrams::Receive() {
  if (!is_open()) return std::nullopt;
  ENetAddress from;
  std::string data(kLongest, '\0');
  ENetBuffer buffer;
  buffer.data = data.data();
  buffer.dataLength = data.size();
  const int size = enet_socket_receive(static_cast<ENetSocket>(socket_), &from, &buffer, 1);
  if (size <= 0) return std::nullopt;
  data.resize(static_cast<size_t>(size));
  return std::pair(Address{from.host, from.port}, std::move(data));
}

}  // namespace kiv::net
