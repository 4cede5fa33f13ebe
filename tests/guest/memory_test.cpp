#include "guest/memory.h"

#include <gtest/gtest.h>

#include "guest/scalar.h"

namespace guest {
namespace {

TEST(GuestMemory, ShowsPhysicalMemoryTwice) {
  auto* const first = static_cast<Be<uint32_t>*>(ToHost(kPhysical.start + 4096 + 40));
  auto* const second = static_cast<Be<uint32_t>*>(ToHost(kPhysicalView.start + 40));
  *first = 0x12345678u;
  EXPECT_EQ(*second, 0x12345678u);
  *second = 0u;
  EXPECT_EQ(*first, 0u);
}

TEST(GuestMemory, WildPointersFault) {
  for (Address address : {Address{4}, kHeap.start - 4, kStacks.end, kImage.start - 8}) {
    EXPECT_DEATH(*reinterpret_cast<volatile int*>(kBase + address) = 1, "") << address;
  }
}

}  // namespace
}  // namespace guest
