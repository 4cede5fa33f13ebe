#include "console/memory.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <map>
#include <mutex>

#include "guest/function.h"
#include "guest/heap.h"

namespace console {
namespace {

using guest::Address;
using guest::kPhysical;

constexpr uint32_t kPage = 4096;
constexpr guest::Address kProtectionTable = 0x826A0714;  // four words

// Both are sorted by start address. Freed blocks join their free neighbours.
struct Blocks {
  std::mutex mutex;
  std::map<Address, uint32_t> free{{kPhysical.start, kPhysical.size()}};
  std::map<Address, uint32_t> used;
};
Blocks& GetBlocks() {
  static auto* const blocks = new Blocks;  // outlives every thread
  return *blocks;
}

constinit std::atomic<PhysicalMemoryListener*> listener{nullptr};

uint32_t RoundUp(uint32_t value, uint32_t to) { return (value + to - 1) / to * to; }

}  // namespace

void* AllocatePhysicalMemoryInRange(uint32_t size, uint32_t lowest, uint32_t highest,
                                    uint32_t alignment, uint32_t /*protection*/) {
  Blocks& blocks = GetBlocks();
  alignment = std::max(alignment, kPage);
  if (size > kPhysical.size()) size = 0xFFFF'F000;  // never found
  size = std::max(RoundUp(size, kPage), kPage);
  std::scoped_lock lock(blocks.mutex);
  for (auto range = blocks.free.begin(); range != blocks.free.end(); ++range) {
    const auto [first, room] = *range;
    const Address start = RoundUp(std::max(first, lowest), alignment);
    const uint32_t before = start - first;
    if (before > room || room - before < size || start > highest || highest - start < size - 1)
      continue;
    blocks.free.erase(range);
    if (before) blocks.free[first] = before;
    if (room - before > size) blocks.free[start + size] = room - before - size;
    blocks.used[start] = size;
    return guest::ToHost(start);
  }
  guest::LogError("physical memory is used up: %u bytes wanted", size);
  return nullptr;
}

void* AllocatePhysicalMemory(uint32_t size, uint32_t highest, uint32_t alignment,
                             uint32_t protection) {
  return AllocatePhysicalMemoryInRange(size, 0, highest, alignment, protection);
}

void FreePhysicalMemory(void* memory) {
  if (!memory) return;
  Blocks& blocks = GetBlocks();
  const Address start = guest::ToGuest(memory);
  std::unique_lock lock(blocks.mutex);
  const auto block = blocks.used.extract(start);
  lock.unlock();
  if (!block) {
    guest::LogError("%08X isn't a block of physical memory", start);
    return guest::Trap(0);
  }
  uint32_t size = block.mapped();
  if (const auto tell = listener.load()) tell(memory, size);
  lock.lock();
  auto after = blocks.free.lower_bound(start);
  if (after != blocks.free.end() && after->first == start + size) {
    size += after->second;
    after = blocks.free.erase(after);
  }
  if (after != blocks.free.begin()) {
    const auto before = std::prev(after);
    if (before->first + before->second == start) {
      before->second += size;
      return;
    }
  }
  blocks.free[start] = size;
}

void SetPhysicalMemoryListener(PhysicalMemoryListener* to) { listener = to; }

void* SystemDefaultAlloc(uint32_t size, uint32_t attributes) {
  const bool physical = attributes >> 31, clear = attributes >> 30 & 1;
  void* memory;
  if (physical) {
    const uint32_t power = attributes >> 24 & 15;
    const auto* const protections =
        static_cast<const guest::Be<uint32_t>*>(guest::ToHost(kProtectionTable));
    memory = AllocatePhysicalMemory(size, 0xFFFF'FFFF, 1u << (power ? power : 12),
                                    protections[attributes >> 28 & 3]);
  } else {
    memory = guest::Allocate(size);
  }
  return memory && clear ? std::memset(memory, 0, size) : memory;
}

void* SystemDefaultFree(void* memory, uint32_t attributes) {
  if (attributes >> 31)
    FreePhysicalMemory(memory);
  else
    guest::Free(memory);
  return nullptr;
}

GUEST_FUNCTION(0x8216EB58, AllocatePhysicalMemory);
GUEST_FUNCTION(0x8216EBE0, AllocatePhysicalMemoryInRange);
GUEST_FUNCTION(0x8216EC50, FreePhysicalMemory);
GUEST_FUNCTION(0x8216DBF0, SystemDefaultAlloc);
GUEST_FUNCTION(0x8216DC88, SystemDefaultFree);

}  // namespace console
