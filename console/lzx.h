#pragma once

#include "guest/heap.h"
#include "guest/scalar.h"

namespace console {

// The system's decompressor, for the entries of the game's archives.
struct LzxContext : guest::HeapObject {
  guest::Be<uint32_t> window = 1u << 17;  // the one that fitted last
};

// Both return 0 on success. There is one codec, 0, and it takes neither parameters nor flags.
int32_t CreateLzxContext(uint32_t codec, const void* parameters, uint32_t flags,
                         guest::Ptr<LzxContext>* context);
// Unpacks a whole buffer. `size` is the destination's, and afterwards that of the unpacked data.
int32_t DecompressLzx(LzxContext* context, const void* source, uint32_t source_size,
                      void* destination, guest::Be<uint32_t>* size);
void DestroyLzxContext(LzxContext* context);

}  // namespace console
