#pragma once

#include "guest/scalar.h"

namespace console {

// The state of a request that doesn't make its caller wait. The caller looks at the status until it
// is no longer kStillRunning; then the result is there.
struct AsyncBlock {
  guest::Atomic<uint32_t> status;
  guest::Be<uint32_t> reserved[5];
  guest::Be<uint32_t> result;  // +24

  void Finish(uint32_t status, uint32_t result) {
    this->result = result;
    this->status = status;
  }
};
GUEST_SIZE(AsyncBlock, 28);

}  // namespace console
