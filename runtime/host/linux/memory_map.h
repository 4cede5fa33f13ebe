#pragma once

#include "runtime/host/host.h"

namespace kiv::host {

// Reads the system's list of what lies where in this process, in ascending order.
class MemoryMap {
 public:
  struct Entry {
    uint64_t start, end;
    bool readable, writable, executable;
    const char* path;  // empty for memory without a file; valid until the next entry
  };

  MemoryMap();
  ~MemoryMap();
  MemoryMap(const MemoryMap&) = delete;
  MemoryMap& operator=(const MemoryMap&) = delete;

  bool Next(Entry& entry);

 private:
  int file_;
  size_t used_ = 0, filled_ = 0;
  char buffer_[kMaxPath + 128];
};

}  // namespace kiv::host
