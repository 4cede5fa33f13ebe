#include "guest/memory.h"

#include <gtest/gtest.h>

#include "console/memory.h"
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

TEST(PhysicalMemory, AlignsJoinsAndReportsWhatIsFreed) {
  static uint32_t told;
  told = 0;
  console::SetPhysicalMemoryListener([](void*, uint32_t size) { told += size; });
  void* const a = console::AllocatePhysicalMemory(5000, ~0u, 0, 4);
  void* const b = console::AllocatePhysicalMemory(100, ~0u, 1 << 20, 4);
  EXPECT_EQ(ToGuest(a) % 4096, 0u);
  EXPECT_EQ(ToGuest(b) % (1 << 20), 0u);
  console::FreePhysicalMemory(b);
  console::FreePhysicalMemory(a);
  console::FreePhysicalMemory(nullptr);
  EXPECT_EQ(told, 8192u + 4096u);
  console::SetPhysicalMemoryListener(nullptr);
  void* const most = console::AllocatePhysicalMemory(kPhysical.size(), ~0u, 0, 4);
  EXPECT_NE(most, nullptr) << "the free parts didn't join";
  EXPECT_EQ(console::AllocatePhysicalMemory(1, ~0u, 0, 4), nullptr);
  console::FreePhysicalMemory(most);
}

TEST(PhysicalMemory, FollowsTheAttributesOfTheSystemsAllocation) {
  for (const auto& [attributes, alignment] :
       {std::pair{0x8000'0000u, 4096u}, {0x8F00'0000u, 32768u}}) {
    void* const memory = console::SystemDefaultAlloc(10, attributes);
    EXPECT_EQ(ToGuest(memory) % alignment, 0u);
    EXPECT_GE(ToGuest(memory), kPhysical.start);
    console::SystemDefaultFree(memory, attributes);
  }
  auto* const cleared = static_cast<char*>(console::SystemDefaultAlloc(1000, 0x4000'0000));
  EXPECT_TRUE(kHeap.Contains(ToGuest(cleared)));
  EXPECT_EQ(std::count(cleared, cleared + 1000, 0), 1000);
  console::SystemDefaultFree(cleared, 0);
  console::SystemDefaultFree(nullptr, 0x8000'0000);
}

}  // namespace
}  // namespace guest
