#pragma once

#include <cstddef>
#include <cstdint>

namespace tavrin {

// Memory for game objects. A word behind the block shows whether something wrote past its end;
// TrackedDelete reports that. Answers null when memory is used up.
void* TrackedNew(size_t size);
void TrackedDelete(void* memory);

// `new MeshPart` makes one there, and answers null when memory is used up. It adds no bytes.
struct TrackedObject {
  static void* operator new(size_t size) noexcept { return TrackedNew(size); }
  static void* operator new(size_t, void* place) noexcept { return place; }
  static void operator delete(void* memory) { TrackedDelete(memory); }
};

// What the console's own libraries take memory with. The attributes choose between heap and
// physical memory (see console::SystemDefaultAlloc).
void* AllocHook(uint32_t size, uint32_t attributes);
void FreeHook(void* memory, uint32_t attributes);

}  // namespace tavrin
