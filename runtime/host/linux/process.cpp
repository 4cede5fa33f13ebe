#include "runtime/host/process.h"

#include <malloc.h>
#include <unistd.h>

namespace kiv::host {

void StartAgain(const char* const* arguments) {
  execv("/proc/self/exe", const_cast<char* const*>(arguments));
}

void KeepFreedMemory() {
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TRIM_THRESHOLD, 256 << 20);
}

}  // namespace kiv::host
