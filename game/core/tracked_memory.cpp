#include "game/core/tracked_memory.h"

#include <new>

#include "console/debugger.h"
#include "console/memory.h"
#include "game/core/title.h"
#include "guest/function.h"
#include "guest/heap.h"

namespace tavrin {
namespace {

using guest::Atomic;
using guest::Be;
using guest::Packed;
using guest::Ptr;

constexpr uint32_t kGuardWord = 0xDEADBEEF;
using Guard = Packed<uint32_t>;

// Tags for the next block. Only a debugger sets them.
constexpr title::Global<Atomic<uint32_t>> kPendingTags{0x826F3888};  // two of them

struct TrackedBlock {
  Be<uint32_t> padding;  // the console had none, so its objects were aligned to 4 bytes only
  Be<uint32_t> tags[2];
  Ptr<Guard> guard;
};
GUEST_SIZE(TrackedBlock, 16);

uint32_t TakeTag(int index) {
  auto& tag = kPendingTags[index];
  return tag ? tag.Exchange(0) : 0;
}

bool IsWhole(const TrackedBlock* block, const char* memory) {
  const auto* guard = reinterpret_cast<const char*>(block->guard.get());
  const size_t size = guest::BlockSize(block);
  if (guard < memory || guard + sizeof(Guard) > reinterpret_cast<const char*>(block) + size)
    return false;
  guest::Unprotect(guard, sizeof(Guard));
  return *block->guard == kGuardWord;
}

// How the console's own libraries allocate memory. The attributes choose between heap and
// physical memory (see console::SystemDefaultAlloc).
void* AllocHook(uint32_t size, uint32_t attributes) {
  return console::SystemDefaultAlloc(size, attributes);
}
void FreeHook(void* memory, uint32_t attributes) { console::SystemDefaultFree(memory, attributes); }

}  // namespace

void* TrackedNew(size_t size) {
  if (size > guest::kHeap.size()) return nullptr;
  void* const place = guest::Allocate(sizeof(TrackedBlock) + size + sizeof(Guard));
  if (!place) return nullptr;
  auto* const block = ::new (place) TrackedBlock;
  for (int i : {0, 1}) block->tags[i] = TakeTag(i);
  char* const memory = reinterpret_cast<char*>(block + 1);
  block->guard = ::new (memory + size) Guard(kGuardWord);
  guest::Protect(memory + size, sizeof(Guard));
  return memory;
}

void TrackedDelete(void* memory) {
  if (!memory) return;
  auto* const block = static_cast<TrackedBlock*>(memory) - 1;
  if (!IsWhole(block, static_cast<char*>(memory))) console::BreakIntoDebugger();
  guest::Free(block);
}

GUEST_FUNCTION(0x82125A00, TrackedNew);
GUEST_FUNCTION(0x82125A78, TrackedDelete);
GUEST_ALIAS(0x821934E0, TrackedNewArray, TrackedNew);
GUEST_ALIAS(0x82220CD8, TrackedDeleteArray, TrackedDelete);
GUEST_FUNCTION(0x821259F0, AllocHook);
GUEST_FUNCTION(0x821259F8, FreeHook);

}  // namespace tavrin
