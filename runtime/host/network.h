#pragma once

#include <cstdint>
#include <vector>

namespace kiv::host {

// The broadcast address of each of this machine's networks, in network byte order.
std::vector<uint32_t> GetBroadcastAddresses();

}  // namespace kiv::host
