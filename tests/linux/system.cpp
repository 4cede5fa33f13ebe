#include "tests/system.h"

#include <malloc.h>

#include <cstdlib>

namespace tests {

void SetVariable(const char* name, const char* value) { setenv(name, value, true); }
void RemoveVariable(const char* name) { unsetenv(name); }

void HideWindows() { SetVariable("SDL_VIDEODRIVER", "offscreen"); }

void HideMessages() {
  RemoveVariable("DISPLAY");
  RemoveVariable("WAYLAND_DISPLAY");
}

void SetTimeOfFolder(const std::filesystem::path& folder,
                     std::chrono::system_clock::time_point time) {
  std::filesystem::last_write_time(folder, std::chrono::file_clock::from_sys(time));
}

size_t GetHostHeapUse() { return mallinfo2().uordblks; }

}  // namespace tests
