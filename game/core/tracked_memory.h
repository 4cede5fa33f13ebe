#pragma once

#include <cstddef>
#include <cstdint>

namespace tavrin {

// Memory for game objects. A word behind the block shows whether something wrote past its end;
// TrackedDelete reports that. Returns null when memory is used up.
void* TrackedNew(size_t size);
void TrackedDelete(void* memory);

// `new MeshPart` makes one there, and gives null when memory is used up. Adds no bytes to a class.
struct TrackedObject {
  static void* operator new(size_t size) noexcept { return TrackedNew(size); }
  static void* operator new(size_t, void* place) noexcept { return place; }
  static void operator delete(void* memory) { TrackedDelete(memory); }
};

}  // namespace tavrin
