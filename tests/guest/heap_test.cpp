#include "guest/heap.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <random>
#include <vector>

#include "guest/log.h"
#include "guest/thread.h"

namespace guest {
namespace {

struct Block {
  unsigned char* memory;
  size_t size;
  unsigned char mark;
};

Block Take(size_t size, unsigned char mark) {
  auto* const memory = static_cast<unsigned char*>(Allocate(size));
  EXPECT_NE(memory, nullptr);
  EXPECT_EQ(ToGuest(memory) % 16, 0u);
  EXPECT_GE(BlockSize(memory), size);
  std::memset(memory, mark, size);
  return {memory, size, mark};
}

bool IsWhole(const Block& block) {
  return std::all_of(block.memory, block.memory + block.size,
                     [&](unsigned char byte) { return byte == block.mark; });
}

TEST(Heap, KeepsBlocksApartWhileThreadsPassThemOn) {
  constexpr int kThreads = 4, kRounds = 20'000, kPlaces = 256;
  static std::atomic<Block*> shared[kPlaces];
  std::atomic<int> running{kThreads};
  std::atomic<int> damaged{0};
  for (int thread = 0; thread < kThreads; ++thread) {
    StartThread([&, thread] {
      std::mt19937 random(thread);
      for (int i = 0; i < kRounds; ++i) {
        const size_t size = random() % 50 ? random() % 2000 : random() % 100'000;
        auto* mine = new Block(Take(size, static_cast<unsigned char>(random())));
        if (Block* theirs = shared[random() % kPlaces].exchange(mine)) {
          damaged += !IsWhole(*theirs);
          Free(theirs->memory);
          delete theirs;
        }
      }
      --running;
    });
  }
  while (running) JoinEndedThreads();
  for (auto& place : shared) {
    if (Block* block = place.exchange(nullptr)) {
      damaged += !IsWhole(*block);
      Free(block->memory);
      delete block;
    }
  }
  EXPECT_EQ(damaged, 0);
}

TEST(Heap, GivesMemoryBack) {
  const size_t before = GetHeapUse().now;
  std::vector<void*> blocks;
  for (int i = 0; i < 100'000; ++i) blocks.push_back(Allocate(300));
  blocks.push_back(Allocate(50 << 20));
  EXPECT_GT(GetHeapUse().now, 75u << 20);
  for (void* block : blocks) Free(block);
#if !defined(GUEST_ADDRESS_SANITIZER)  // which keeps the last blocks for a while
  EXPECT_LT(GetHeapUse().now, before + (1 << 20));
#endif
}

TEST(Heap, GetsBackWhatThreadsHaveFreed) {
  const size_t before = GetHeapUse().now;
  for (int i = 0; i < 200; ++i) {
    void* const blocks[] = {Allocate(30'000), Allocate(30'000)};
    RunOnGuestThread([&] { std::ranges::for_each(blocks, Free); });
  }
#if !defined(GUEST_ADDRESS_SANITIZER)
  EXPECT_LT(GetHeapUse().now, before + (1 << 20));
#endif
}

TEST(Heap, AnswersNullWhenItIsUsedUpAndGoesOn) {
  EXPECT_EQ(Allocate(kHeap.size() + 1), nullptr);
  for (int round = 0; round < 2; ++round) {
    std::vector<void*> blocks;
    while (void* block = Allocate(48 << 20)) blocks.push_back(block);
    EXPECT_GT(blocks.size(), 10u);
    for (void* block : blocks) Free(block);
  }
}

TEST(Heap, ReportsWhatIsNoBlock) {
  const int traps = TrapCount();
  Free(ToHost(kImage.start + 64));
  EXPECT_EQ(TrapCount(), traps + 1);
}

}  // namespace
}  // namespace guest
