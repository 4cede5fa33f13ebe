#include "tests/system.h"

#include <malloc.h>

#include <cstdlib>

namespace tests {

void SetVariable(const char* name, const char* value) { setenv(name, value, true); }
void RemoveVariable(const char* name) { unsetenv(name); }

void HideWindows() { SetVariable("SDL_VIDEODRIVER", "offscreen"); }

size_t GetHostHeapUse() { return mallinfo2().uordblks; }

}  // namespace tests
