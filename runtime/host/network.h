#pragma once

#include <cstdint>
#include <vector>

namespace kiv::host {

// Each reaches everybody in one of this machine's networks. Addresses as they travel.
std::vector<uint32_t> GetBroadcastAddresses();

}  // namespace kiv::host
