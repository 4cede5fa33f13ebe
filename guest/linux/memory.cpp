#include "guest/memory.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <initializer_list>

#include "guest/log.h"
#include "guest/system.h"

namespace guest {
namespace {

[[noreturn]] void FailToMap(const char* what) {
  Fail("can't map guest memory at %#zx: %s: %s", size_t{kBase}, what, std::strerror(errno));
}

void* HostPlace(Address address) { return reinterpret_cast<void*>(kBase + address); }

// Physical memory is a file without a name, so that it can be seen in two places.
void MapPhysicalMemory() {
  const int file = memfd_create("physical", MFD_CLOEXEC);
  if (file < 0 || ftruncate(file, kPhysical.size())) FailToMap("physical memory");
  const auto map = [&](Range range, off_t from) {
    if (mmap(HostPlace(range.start), range.size(), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_FIXED,
             file, from) == MAP_FAILED)
      FailToMap("physical memory");
  };
  map(kPhysical, 0);
  map(kPhysicalView, 4096);
  close(file);
}

}  // namespace

void MapRanges() {
  constexpr size_t kSize = size_t{1} << 32;
  void* const base = HostPlace(0);
  const void* mapped =
      mmap(base, kSize, PROT_NONE,
           MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_FIXED_NOREPLACE, -1, 0);
  if (mapped != base) FailToMap("the address space is taken");
  for (const Range& range : {kHeap, kStacks, kImage, kFunctionTable, kOwnData, kBlank}) {
    if (mprotect(HostPlace(range.start), range.size(), PROT_READ | PROT_WRITE))
      FailToMap("a range");
  }
  MapPhysicalMemory();
}

bool UsePages(void*, size_t) { return true; }
void DropPages(void* start, size_t size) { madvise(start, size, MADV_DONTNEED); }

}  // namespace guest
