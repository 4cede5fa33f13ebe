#include "bench/allocations.h"

#include <cstdlib>
#include <new>

static constinit thread_local int64_t allocations = 0;

int64_t CountAllocations() { return allocations; }

void* operator new(size_t size) {
  ++allocations;
  if (void* const memory = std::malloc(size ? size : 1)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
