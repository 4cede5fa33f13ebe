#pragma once

#include <cstdint>

namespace console {

// Memory that the graphics and sound chips read: whole pages of 4096 bytes at addresses that are a
// multiple of the alignment (0 for the page size). Not cleared; null when it is used up.
void* AllocatePhysicalMemory(uint32_t size, uint32_t highest, uint32_t alignment,
                             uint32_t protection);
void* AllocatePhysicalMemoryInRange(uint32_t size, uint32_t lowest, uint32_t highest,
                                    uint32_t alignment, uint32_t protection);
void FreePhysicalMemory(void* memory);

// Called for each block that is freed, before its memory can be used again. Nothing else tells that
// a texture or buffer has gone.
using PhysicalMemoryListener = void(void* memory, uint32_t size);
void SetPhysicalMemoryListener(PhysicalMemoryListener* listener);

// The system's allocation for its libraries. Attributes: bit 31 physical memory, otherwise heap;
// bit 30 clear it; bits 24 to 27 alignment as a power of two; bits 28 and 29 choose the protection.
void* SystemDefaultAlloc(uint32_t size, uint32_t attributes);
// Returns null when the memory was freed.
void* SystemDefaultFree(void* memory, uint32_t attributes);

}  // namespace console
