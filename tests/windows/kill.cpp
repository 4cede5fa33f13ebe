#include <gtest/gtest.h>

#include <cstdint>

#include "tests/system.h"

namespace tests {

void RunAndKill(const std::function<bool(int)>&) {
  GTEST_SKIP() << "a process can't go on as two here";
}
void* GetSharedMemory() {
  static uint64_t memory[512];
  return memory;
}

}  // namespace tests
