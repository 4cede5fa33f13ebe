#include "runtime/host/process.h"

#include <unistd.h>

namespace kiv::host {

void StartAgain(const char* const* arguments) {
  execv("/proc/self/exe", const_cast<char* const*>(arguments));
}

}  // namespace kiv::host
