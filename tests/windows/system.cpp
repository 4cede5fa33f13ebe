#include "tests/system.h"

#include <malloc.h>
#include <windows.h>

#include <cstdlib>

namespace tests {

void SetVariable(const char* name, const char* value) { _putenv_s(name, value); }
void RemoveVariable(const char* name) { _putenv_s(name, ""); }

void HideWindows() {}
void HideMessages() { SetErrorMode(SEM_FAILCRITICALERRORS); }

void SetTimeOfFolder(const std::filesystem::path& folder,
                     std::chrono::system_clock::time_point time) {
  // Steps of 100 ns since 1601.
  const int64_t steps =
      time.time_since_epoch() / std::chrono::nanoseconds(100) + 116444736000000000;
  const FILETIME changed{static_cast<DWORD>(steps), static_cast<DWORD>(steps >> 32)};
  const HANDLE handle = CreateFileW(folder.c_str(), FILE_WRITE_ATTRIBUTES, 7, nullptr,
                                    OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
  SetFileTime(handle, nullptr, nullptr, &changed);
  CloseHandle(handle);
}

size_t GetHostHeapUse() {
  size_t bytes = 0;
  for (_HEAPINFO entry = {}; _heapwalk(&entry) == _HEAPOK;)
    if (entry._useflag == _USEDENTRY) bytes += entry._size;
  return bytes;
}

}  // namespace tests
