#include "runtime/host/process.h"

#include <windows.h>

#include <string>

#include "runtime/host/host.h"

namespace kiv::host {

// The system hands a program its arguments as one text, which is passed on as it is.
void StartAgain(const char* const*) {
  wchar_t path[kMaxPath];
  GetModuleFileNameW(path, kMaxPath);
  std::wstring arguments = GetCommandLineW();
  STARTUPINFOW start = {};
  start.cb = sizeof start;
  PROCESS_INFORMATION process;
  if (!CreateProcessW(path, arguments.data(), nullptr, nullptr, false, 0, nullptr, nullptr, &start,
                      &process))
    return;
  ExitProcess(0);
}

void KeepFreedMemory() {}  // there is nothing to set

}  // namespace kiv::host
