#include "guest/heap.h"

#include <algorithm>
#include <array>
#include <bit>
#include <mutex>

#include "guest/log.h"
#include "guest/per_thread.h"
#include "guest/system.h"

#if defined(GUEST_ADDRESS_SANITIZER)
#include <sanitizer/asan_interface.h>
#endif

// The heap hands out pages of 64 KiB. A page holds blocks of one size; larger blocks take whole
// pages. What a page holds is noted outside guest memory, so blocks carry no header. Each thread
// keeps some free blocks of each size for itself and takes and returns them by the handful.
namespace guest {
namespace {

constexpr size_t kPageSize = 64 << 10;
constexpr uint16_t kPageCount = kHeap.size() / kPageSize;
constexpr size_t kStep = 16, kFineSizes = 64;  // up to 1 KiB in steps of 16 bytes,
constexpr size_t kSizes = kFineSizes + 5 * 4;  // then in quarters of a power of two up to 32 KiB
constexpr size_t kMaxSmall = 32 << 10;
constexpr size_t kKeptPages = 256;  // free pages that stay with the process

struct FreeBlock {
  FreeBlock* next;
};

struct Page {
  FreeBlock* free = nullptr;        // blocks that were returned
  uint32_t fresh = 0;               // bytes at the start of the page that ever were blocks
  uint16_t blocks = 0;              // handed out
  uint16_t run = 0;                 // of pages, on the first page of a large block
  uint16_t next = 0, previous = 0;  // pages of this size with free blocks; 0 ends the list
  uint8_t size_index = 0;
  bool used = false;
  bool listed = false;
  bool touched = false;  // its memory belongs to the process
};

// Pages are numbered from 1.
constinit Page pages[kPageCount + 1] = {};
std::mutex pages_mutex;
constinit size_t first_free = 1, used_pages = 0, most_used_pages = 0, kept_pages = 0;

struct SizeClass {
  std::mutex mutex;
  uint16_t pages = 0;  // with free blocks
};
SizeClass classes[kSizes] = {};

constexpr size_t SizeIndex(size_t size) {
  if (size <= kStep * kFineSizes) return size ? (size - 1) / kStep : 0;
  const size_t top = size - 1, width = std::bit_width(top);
  return kFineSizes + (width - 11) * 4 + (top >> (width - 3) & 3);
}
constexpr size_t SizeOf(size_t index) {
  if (index < kFineSizes) return (index + 1) * kStep;
  index -= kFineSizes;
  return (5 + index % 4) << (8 + index / 4);
}
static_assert(SizeOf(SizeIndex(1025)) == 1280 && SizeOf(SizeIndex(1281)) == 1536);
static_assert(SizeOf(SizeIndex(kMaxSmall)) == kMaxSmall && SizeIndex(kMaxSmall) == kSizes - 1);

char* PageStart(size_t page) {
  return reinterpret_cast<char*>(kBase + kHeap.start) + (page - 1) * kPageSize;
}
size_t PageOf(const void* memory) {
  return (reinterpret_cast<uintptr_t>(memory) - kBase - kHeap.start) / kPageSize + 1;
}

// The first of `count` free pages in a row, or 0.
size_t TakePages(size_t count) {
  std::scoped_lock lock(pages_mutex);
  while (first_free <= kPageCount && pages[first_free].used) ++first_free;
  for (size_t first = first_free, run = 0; first + run <= kPageCount;) {
    if (pages[first + run].used) {
      first += run + 1;
      run = 0;
      continue;
    }
    if (++run < count) continue;
    const auto is_touched = [](const Page& page) { return page.touched; };
    if (!std::all_of(pages + first, pages + first + count, is_touched) &&
        !UsePages(PageStart(first), count * kPageSize))
      return 0;
    for (size_t i = first; i < first + count; ++i) {
      if (pages[i].touched) --kept_pages;
      pages[i] = {.used = true, .touched = true};
    }
    used_pages += count;
    most_used_pages = std::max(most_used_pages, used_pages);
    return first;
  }
  return 0;
}

void ReturnPages(size_t first, size_t count) {
  std::scoped_lock lock(pages_mutex);
  const bool keep = kept_pages + count <= kKeptPages;
  if (!keep) DropPages(PageStart(first), count * kPageSize);
  for (size_t i = first; i < first + count; ++i) pages[i] = {.touched = keep};
  if (keep) kept_pages += count;
  used_pages -= count;
  first_free = std::min(first_free, first);
}

void List(SizeClass& of, uint16_t number) {
  Page& page = pages[number];
  page.next = of.pages;
  page.previous = 0;
  page.listed = true;
  if (of.pages) pages[of.pages].previous = number;
  of.pages = number;
}

void Unlist(SizeClass& of, uint16_t number) {
  Page& page = pages[number];
  if (page.next) pages[page.next].previous = page.previous;
  (page.previous ? pages[page.previous].next : of.pages) = page.next;
  page.listed = false;
}

bool HasRoom(const Page& page) {
  return page.free || page.fresh + SizeOf(page.size_index) <= kPageSize;
}

// Takes up to `wanted` blocks of one size as a list, and returns how many it got.
size_t TakeBlocks(size_t index, size_t wanted, FreeBlock** list) {
  SizeClass& of = classes[index];
  const size_t size = SizeOf(index);
  std::scoped_lock lock(of.mutex);
  size_t count = 0;
  while (count < wanted) {
    if (!of.pages) {
      const size_t page = TakePages(1);
      if (!page) break;
      pages[page].size_index = static_cast<uint8_t>(index);
      List(of, static_cast<uint16_t>(page));
    }
    Page& page = pages[of.pages];
    for (; count < wanted && HasRoom(page); ++count, ++page.blocks) {
      FreeBlock* block = page.free;
      if (block) {
        Unprotect(block, sizeof *block);
        page.free = block->next;
      } else {
        block = ::new (PageStart(of.pages) + page.fresh) FreeBlock;
        page.fresh += static_cast<uint32_t>(size);
      }
      block->next = *list;
      *list = block;
    }
    if (!HasRoom(page)) Unlist(of, of.pages);
  }
  return count;
}

void ReturnBlocks(size_t index, FreeBlock* list) {
  SizeClass& of = classes[index];
  std::scoped_lock lock(of.mutex);
  while (list) {
    FreeBlock* const block = list;
    list = block->next;
    const auto number = static_cast<uint16_t>(PageOf(block));
    Page& page = pages[number];
    block->next = page.free;
    page.free = block;
    if (!page.listed) List(of, number);
    // The last page with free blocks stays, so that the next one costs no new page.
    if (--page.blocks == 0 && (page.next || page.previous)) {
      Unlist(of, number);
      ReturnPages(number, 1);
    }
  }
}

void* AllocatePages(size_t size) {
  const size_t count = (size + kPageSize - 1) / kPageSize;
  const size_t first = size <= kHeap.size() ? TakePages(count) : 0;
  if (!first) return nullptr;
  pages[first].run = static_cast<uint16_t>(count);
  return PageStart(first);
}

// The page of a block, or 0 with a line in the log when it can't be one.
size_t CheckedPageOf(const void* block) {
  const uintptr_t offset = reinterpret_cast<uintptr_t>(block) - kBase - kHeap.start;
  const size_t page = PageOf(block);
  if (offset < kHeap.size() && pages[page].used && (!pages[page].run || offset % kPageSize == 0))
      [[likely]]
    return page;
  LogError("%p isn't a block of the heap", block);
  Trap(0);
  return 0;
}

#if !defined(GUEST_ADDRESS_SANITIZER)
struct Cache {
  FreeBlock* blocks;
  uint32_t count;
};
GUEST_PER_THREAD constinit PerThread<std::array<Cache, kSizes>> caches{{}};

constexpr size_t Handful(size_t index) {
  return std::clamp<size_t>((16 << 10) / SizeOf(index), 1, 32);
}

struct CacheOwner {
  ~CacheOwner() { ReturnFreeBlocks(); }
};

// The thread's free blocks go back when it ends, even if other threads had allocated them all.
[[gnu::noinline]] void ReturnAtTheEnd() {
  static thread_local CacheOwner owner;
  (void)owner;
}

[[gnu::noinline]] bool Refill(size_t index) {
  ReturnAtTheEnd();
  Cache& cache = (*caches)[index];
  cache.count = static_cast<uint32_t>(TakeBlocks(index, Handful(index), &cache.blocks));
  return cache.count != 0;
}

[[gnu::noinline]] void Trim(size_t index) {
  Cache& cache = (*caches)[index];
  FreeBlock* last = cache.blocks;
  const size_t kept = Handful(index);
  for (size_t i = 1; i < kept; ++i) last = last->next;
  ReturnBlocks(index, last->next);
  last->next = nullptr;
  cache.count = static_cast<uint32_t>(kept);
}
#endif

}  // namespace

#if defined(GUEST_ADDRESS_SANITIZER)

void ReturnFreeBlocks() {}

void Protect(const void* memory, size_t size) { ASAN_POISON_MEMORY_REGION(memory, size); }
void Unprotect(const void* memory, size_t size) { ASAN_UNPOISON_MEMORY_REGION(memory, size); }

void* Allocate(size_t size) {
  FreeBlock* block = nullptr;
  if (size > kMaxSmall)
    block = static_cast<FreeBlock*>(AllocatePages(size));
  else
    TakeBlocks(SizeIndex(size), 1, &block);
  if (!block) return nullptr;
  Protect(block, BlockSize(block));
  Unprotect(block, size);
  return block;
}

void Free(void* memory) {
  if (!memory) return;
  const size_t page = CheckedPageOf(memory);
  if (!page) return;
  if (const size_t run = pages[page].run) {
    Unprotect(memory, run * kPageSize);
    return ReturnPages(page, run);
  }
  // Freed blocks stay out of use for a long time, but never more of them than the heap can spare.
  constexpr size_t kBlocks = 1 << 16, kBytes = 128 << 20;
  static std::mutex mutex;
  static constinit void* late[kBlocks] = {};
  static constinit size_t newest = 0, oldest = 0, bytes = 0;
  const auto size_of = [](void* block) { return SizeOf(pages[PageOf(block)].size_index); };
  Protect(memory, size_of(memory));
  std::scoped_lock lock(mutex);
  late[newest++ % kBlocks] = memory;
  bytes += size_of(memory);
  while (newest - oldest == kBlocks || bytes > kBytes) {
    void* const block = late[oldest++ % kBlocks];
    bytes -= size_of(block);
    Unprotect(block, size_of(block));
    ReturnBlocks(pages[PageOf(block)].size_index, ::new (block) FreeBlock{nullptr});
  }
}

#else

void ReturnFreeBlocks() {
  for (size_t index = 0; index < kSizes; ++index) {
    ReturnBlocks(index, (*caches)[index].blocks);
    (*caches)[index] = {};
  }
}

void* Allocate(size_t size) {
  if (size > kMaxSmall) [[unlikely]]
    return AllocatePages(size);
  const size_t index = SizeIndex(size);
  Cache& cache = (*caches)[index];
  if (!cache.blocks && !Refill(index)) [[unlikely]]
    return nullptr;
  FreeBlock* const block = cache.blocks;
  cache.blocks = block->next;
  --cache.count;
  return block;
}

void Free(void* memory) {
  if (!memory) return;
  const size_t page = CheckedPageOf(memory);
  if (!page) [[unlikely]]
    return;
  if (const size_t run = pages[page].run) return ReturnPages(page, run);
  const size_t index = pages[page].size_index;
  Cache& cache = (*caches)[index];
  if (!cache.blocks) [[unlikely]]
    ReturnAtTheEnd();
  cache.blocks = ::new (memory) FreeBlock{cache.blocks};
  if (++cache.count > 2 * Handful(index)) [[unlikely]]
    Trim(index);
}

#endif

size_t BlockSize(const void* block) {
  const size_t page = CheckedPageOf(block);
  if (!page) return 0;
  return pages[page].run ? pages[page].run * kPageSize : SizeOf(pages[page].size_index);
}

HeapUse GetHeapUse() {
  std::scoped_lock lock(pages_mutex);
  return {used_pages * kPageSize, most_used_pages * kPageSize};
}

}  // namespace guest
