#include "guest/memory.h"

#include <windows.h>

#include <initializer_list>

#include "guest/log.h"
#include "guest/system.h"

namespace guest {
namespace {

[[noreturn]] void FailToMap(const char* what) {
  Fail("can't map guest memory at %#zx: %s: error %lu", size_t{kBase}, what, GetLastError());
}

void* HostPlace(Address address) { return reinterpret_cast<void*>(kBase + address); }

// A placeholder is address space that can be cut and filled in pages of 4096 bytes, which the
// second view of physical memory needs. They exist since Windows 10 1803.
constexpr ULONG kReservePlaceholder = 0x40000, kReplacePlaceholder = 0x4000, kKeepPlaceholder = 2;
using Allocate = void*(WINAPI*)(HANDLE, void*, SIZE_T, ULONG, ULONG, void*, ULONG);
using MapView = void*(WINAPI*)(HANDLE, HANDLE, void*, ULONG64, SIZE_T, ULONG, ULONG, void*, ULONG);

template <class F>
F Find(const char* name) {
  return reinterpret_cast<F>(
      reinterpret_cast<void*>(GetProcAddress(GetModuleHandleA("kernelbase"), name)));
}

// The heap and the stacks take memory from the system as they need it.
constexpr Range kUsedLater[] = {kHeap, kStacks};
constexpr Range kUsedAtOnce[] = {{kImage.start, kFunctionTable.end}, {kOwnData.start, kBlank.end}};
constexpr size_t kSize = size_t{1} << 32;

void FillPlaceholder(Allocate allocate, MapView map_view) {
  const auto cut = [](Range range) {
    if (!VirtualFree(HostPlace(range.start), range.size(), MEM_RELEASE | kKeepPlaceholder))
      FailToMap("a placeholder");
  };
  const auto fill = [&](Range range, ULONG kind) {
    cut(range);
    if (!allocate(nullptr, HostPlace(range.start), range.size(), kind | kReplacePlaceholder,
                  PAGE_READWRITE, nullptr, 0))
      FailToMap("a range");
  };
  for (const Range& range : kUsedLater) fill(range, MEM_RESERVE);
  for (const Range& range : kUsedAtOnce) fill(range, MEM_RESERVE | MEM_COMMIT);

  const HANDLE file = CreateFileMappingA(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0,
                                         static_cast<DWORD>(kPhysical.size()), nullptr);
  const auto map = [&](Range range, ULONG64 from) {
    cut(range);
    if (!map_view(file, nullptr, HostPlace(range.start), from, range.size(), kReplacePlaceholder,
                  PAGE_READWRITE, nullptr, 0))
      FailToMap("physical memory");
  };
  map(kPhysical, 0);
  map(kPhysicalView, 4096);
  CloseHandle(file);
}

// On older systems, physical memory is seen in one place only.
void MapWithoutView() {
  if (!VirtualAlloc(HostPlace(0), kSize, MEM_RESERVE, PAGE_NOACCESS))
    FailToMap("the address space is taken");
  const auto commit = [](Range range) {
    if (!VirtualAlloc(HostPlace(range.start), range.size(), MEM_COMMIT, PAGE_READWRITE))
      FailToMap("a range");
  };
  for (const Range& range : kUsedAtOnce) commit(range);
  commit(kPhysical);
}

}  // namespace

void MapRanges() {
  const auto allocate = Find<Allocate>("VirtualAlloc2");
  const auto map_view = Find<MapView>("MapViewOfFile3");
  if (allocate && map_view &&
      allocate(nullptr, HostPlace(0), kSize, MEM_RESERVE | kReservePlaceholder, PAGE_NOACCESS,
               nullptr, 0))
    FillPlaceholder(allocate, map_view);
  else
    MapWithoutView();
}

bool UsePages(void* start, size_t size) {
  return VirtualAlloc(start, size, MEM_COMMIT, PAGE_READWRITE) != nullptr;
}

// Other code may still look at a page that was in use once, so it stays readable.
void DropPages(void* start, size_t size) {
  VirtualFree(start, size, MEM_DECOMMIT);
  if (!UsePages(start, size)) FailToMap("a page of the heap");
}

}  // namespace guest
