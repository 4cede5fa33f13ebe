#include <windows.h>
// These need the one above.
#include <dbghelp.h>
#include <psapi.h>

#include <algorithm>
#include <atomic>
#include <csignal>

#include "runtime/host/host.h"

namespace kiv::host {

struct SystemException {
  EXCEPTION_POINTERS* pointers;
};

namespace {

constinit ExceptionFilter* filter = nullptr;
constinit std::atomic<DWORD> crashed_thread{0};

LONG WINAPI OnException(EXCEPTION_POINTERS* pointers) {
  // The first thread that crashes ends the process, so the others wait until its report is written.
  // If it crashes again on the way, nothing more can be done.
  DWORD first = 0;
  if (!crashed_thread.compare_exchange_strong(first, ::GetCurrentThreadId())) {
    while (first != ::GetCurrentThreadId()) Sleep(INFINITE);
    return EXCEPTION_CONTINUE_SEARCH;
  }
  const EXCEPTION_RECORD& record = *pointers->ExceptionRecord;
  const CONTEXT& c = *pointers->ContextRecord;
  const SystemException system{pointers};
  const ExceptionPointers exception{
      .code = static_cast<ExceptionCode>(record.ExceptionCode),
      .address = reinterpret_cast<uint64_t>(record.ExceptionAddress),
      .parameter_count = record.ExceptionCode == EXCEPTION_ACCESS_VIOLATION ? 2u : 0u,
      .parameters = {record.ExceptionInformation[0], record.ExceptionInformation[1]},
      .registers = {c.Rax, c.Rbx, c.Rcx, c.Rdx, c.Rsi, c.Rdi, c.Rbp, c.Rsp, c.R8, c.R9, c.R10,
                    c.R11, c.R12, c.R13, c.R14, c.R15, c.Rip},
      .system = &system,
  };
  return filter ? filter(exception) : EXCEPTION_CONTINUE_SEARCH;
}

HMODULE ToSystem(Module module) {
  return reinterpret_cast<HMODULE>(const_cast<LoadedModule*>(module));
}

}  // namespace

void SetUnhandledExceptionFilter(ExceptionFilter* to) {
  filter = to;
  ::SetUnhandledExceptionFilter(OnException);
  // An exception in C++ that nobody catches ends here too.
  std::signal(SIGABRT, [](int) {
    RaiseException(static_cast<DWORD>(ExceptionCode::kFatalExit), EXCEPTION_NONCONTINUABLE, 0,
                   nullptr);
  });
  ULONG room = 64 << 10;  // for the filter, when the stack is full
  SetThreadStackGuarantee(&room);
}

int K32EnumProcessModules(Module* modules, int count) {
  DWORD needed = 0;
  ::K32EnumProcessModules(GetCurrentProcess(),
                          reinterpret_cast<HMODULE*>(const_cast<LoadedModule**>(modules)),
                          static_cast<DWORD>(count * sizeof *modules), &needed);
  return std::min(count, static_cast<int>(needed / sizeof *modules));
}

bool K32GetModuleInformation(Module module, ModuleInfo& info) {
  MODULEINFO found;
  if (!::K32GetModuleInformation(GetCurrentProcess(), ToSystem(module), &found, sizeof found))
    return false;
  info = {reinterpret_cast<uint64_t>(found.lpBaseOfDll), found.SizeOfImage};
  return true;
}

size_t GetModuleFileNameA(Module module, char* path, size_t size) {
  return ::GetModuleFileNameA(ToSystem(module), path, static_cast<DWORD>(size));
}

bool VirtualQuery(uint64_t address, MemoryRegion& region) {
  MEMORY_BASIC_INFORMATION found;
  if (!::VirtualQuery(reinterpret_cast<void*>(address), &found, sizeof found)) return false;
  const auto start = reinterpret_cast<uint64_t>(found.BaseAddress);
  region = {start, start + found.RegionSize,
            found.State == MEM_COMMIT && !(found.Protect & (PAGE_NOACCESS | PAGE_GUARD))};
  return true;
}

bool ReadProcessMemory(uint64_t address, void* bytes, size_t size) {
  SIZE_T read = 0;
  return ::ReadProcessMemory(GetCurrentProcess(), reinterpret_cast<void*>(address), bytes, size,
                             &read) &&
         read == size;
}

bool MiniDumpWriteDump(Handle file, const ExceptionPointers& exception) {
  using Write = decltype(&::MiniDumpWriteDump);
  const auto write =
      reinterpret_cast<Write>(GetProcAddress(LoadLibraryA("dbghelp.dll"), "MiniDumpWriteDump"));
  constexpr auto kKind =
      static_cast<MINIDUMP_TYPE>(MiniDumpWithIndirectlyReferencedMemory | MiniDumpWithThreadInfo);
  MINIDUMP_EXCEPTION_INFORMATION information{::GetCurrentThreadId(), exception.system->pointers,
                                             FALSE};
  return write && write(GetCurrentProcess(), ::GetCurrentProcessId(),
                        reinterpret_cast<HANDLE>(file), kKind, &information, nullptr, nullptr);
}

}  // namespace kiv::host
