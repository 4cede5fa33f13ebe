#pragma once

#include <cstddef>
#include <cstdint>

// g++ and clang tell in different ways which sanitizer is on.
#if defined(__SANITIZE_ADDRESS__)
#define GUEST_ADDRESS_SANITIZER 1
#elif defined(__SANITIZE_THREAD__)
#define GUEST_THREAD_SANITIZER 1
#elif defined(__has_feature)
#if __has_feature(address_sanitizer)
#define GUEST_ADDRESS_SANITIZER 1
#elif __has_feature(thread_sanitizer)
#define GUEST_THREAD_SANITIZER 1
#endif
#endif

// The memory of the console: 4 GiB of address space, big-endian, of which only the ranges below are
// mapped. Any other access faults.
namespace guest {

// A place in the console's address space. Address 0 is null.
using Address = uint32_t;

// Guest address 0 lies at this host address, so translating is one addition of a constant.
#if defined(GUEST_THREAD_SANITIZER)
inline constexpr uintptr_t kBase = 0x7ea0'0000'0000;  // this sanitizer allows few places
#else
inline constexpr uintptr_t kBase = 0x2000'0000'0000;
#endif

struct Range {
  Address start, end;
  constexpr size_t size() const { return size_t{end} - start; }
  constexpr bool Contains(Address address) const { return address >= start && address < end; }
};

inline constexpr Range kHeap{0x4000'0000, 0x7000'0000};
inline constexpr Range kStacks{0x7000'0000, 0x8000'0000};
inline constexpr Range kImage{0x8200'0000, 0x8278'0000};
// One host pointer of 8 bytes for each 4-byte place where code may start (see function.h).
inline constexpr Range kFunctionTable{kImage.end, kImage.end + 0xE0'0000};
inline constexpr Range kOwnData{0x8800'0000, 0x8900'0000};  // virtual tables of our own
inline constexpr Range kBlank{0x8900'0000, 0x8902'0000};    // what a trapped access works on
// Memory that the graphics and sound chips share, and the same bytes once more, from 4096 on.
inline constexpr Range kPhysical{0xA000'0000, 0xC000'0000};
inline constexpr Range kPhysicalView{0xE000'0000, 0xFFFF'F000};

// Maps the ranges and enters the functions that GUEST_FUNCTION names. Nothing may touch guest
// memory before. Ends the process when the address space is taken. Later calls do nothing.
void MapMemory();

[[gnu::cold]] Address RejectHostPointer(const void* pointer);

inline void* ToHost(Address address) {
  return address ? reinterpret_cast<void*>(kBase + address) : nullptr;
}

// Every pointer that is stored in a game object comes through here. One to host memory (a string
// literal, a static, a std::string) has no guest address: that is reported, and null is stored.
inline Address ToGuest(const void* pointer) {
  const uintptr_t offset = reinterpret_cast<uintptr_t>(pointer) - kBase;
  if (offset >> 32 == 0) [[likely]]
    return static_cast<Address>(offset);
  return pointer ? RejectHostPointer(pointer) : 0;
}

}  // namespace guest
