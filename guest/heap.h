#pragma once

#include "guest/memory.h"

namespace guest {

// The console's heap, for any thread. Blocks are aligned to 16 bytes; null when memory is used up.
void* Allocate(size_t size);
void Free(void* block);
// How many bytes the block has room for, at least what was asked for.
size_t BlockSize(const void* block);

// Gives back the free blocks that the calling thread keeps for itself, before it ends.
void ReturnFreeBlocks();

// For classes whose objects lie in this heap: `new Device` makes one there, or gives null. It adds
// no bytes.
struct HeapObject {
  static void* operator new(size_t size) noexcept { return Allocate(size); }
  static void* operator new(size_t, void* place) noexcept { return place; }
  static void operator delete(void* memory) { Free(memory); }
};

// Bytes in pages that hold blocks, and the most that there were at once.
struct HeapUse {
  size_t now, most;
};
HeapUse GetHeapUse();

// In builds with the address sanitizer, an access to protected bytes is reported where it happens.
// Blocks are protected once they are freed, and used again as late as possible.
#if defined(GUEST_ADDRESS_SANITIZER)
void Protect(const void* memory, size_t size);
void Unprotect(const void* memory, size_t size);
#else
inline void Protect(const void*, size_t) {}
inline void Unprotect(const void*, size_t) {}
#endif

}  // namespace guest
