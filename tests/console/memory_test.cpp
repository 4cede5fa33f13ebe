#include "console/memory.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "guest/memory.h"

namespace console {
namespace {

TEST(PhysicalMemory, AlignsJoinsAndReportsWhatIsFreed) {
  static uint32_t told;
  told = 0;
  SetPhysicalMemoryListener([](void*, uint32_t size) { told += size; });
  void* const a = AllocatePhysicalMemory(5000, ~0u, 0, 4);
  void* const b = AllocatePhysicalMemory(100, ~0u, 1 << 20, 4);
  EXPECT_EQ(guest::ToGuest(a) % 4096, 0u);
  EXPECT_EQ(guest::ToGuest(b) % (1 << 20), 0u);
  FreePhysicalMemory(b);
  FreePhysicalMemory(a);
  FreePhysicalMemory(nullptr);
  EXPECT_EQ(told, 8192u + 4096u);
  SetPhysicalMemoryListener(nullptr);

  // Of three neighbours, the middle one goes last.
  constexpr uint32_t kPart = 64 << 20;
  void* parts[3];
  for (void*& part : parts) part = AllocatePhysicalMemory(kPart, ~0u, 0, 4);
  EXPECT_EQ(AllocatePhysicalMemory(guest::kPhysical.size(), ~0u, 0, 4), nullptr);
  for (const int i : {0, 2, 1}) FreePhysicalMemory(parts[i]);
  void* const whole = AllocatePhysicalMemory(3 * kPart, ~0u, 0, 4);
  EXPECT_EQ(whole, parts[0]) << "the free parts didn't join";
  FreePhysicalMemory(whole);
}

TEST(PhysicalMemory, FollowsTheAttributesOfTheSystemsAllocation) {
  for (const auto& [attributes, alignment] :
       {std::pair{0x8000'0000u, 4096u}, {0x8F00'0000u, 32768u}}) {
    void* const memory = SystemDefaultAlloc(10, attributes);
    EXPECT_EQ(guest::ToGuest(memory) % alignment, 0u);
    EXPECT_GE(guest::ToGuest(memory), guest::kPhysical.start);
    SystemDefaultFree(memory, attributes);
  }
  auto* const cleared = static_cast<char*>(SystemDefaultAlloc(1000, 0x4000'0000));
  EXPECT_TRUE(guest::kHeap.Contains(guest::ToGuest(cleared)));
  EXPECT_EQ(std::count(cleared, cleared + 1000, 0), 1000);
  SystemDefaultFree(cleared, 0);
  SystemDefaultFree(nullptr, 0x8000'0000);
}

}  // namespace
}  // namespace console
