#pragma once

#include <cstddef>
#include <cstdint>

// Calls to the operating system, under the names that Windows gives them. On Windows, this folder
// mostly passes them on; on Linux, its files do the same work.
namespace kiv::host {

#ifdef _WIN32
using PathChar = wchar_t;
#else
using PathChar = char;
#endif
inline constexpr size_t kMaxPath = 4096;

// Shows an error and waits until the player has read it. Returns at once when nobody can see it.
void MessageBoxA(const char* text, const char* caption);

// Stores the full path of the executable and returns its length, or 0 when there is none. A path
// that is too long is cut, and the result is `size`.
size_t GetModuleFileNameW(PathChar* path, size_t size);

// Loads a library by name and version, as in avcodec-59, which then stays, and finds a function in
// it. Null when there is none.
void* LoadLibraryA(const char* name);
void* GetProcAddress(void* library, const char* name);

// Why a thread stopped, with the numbers of Windows.
enum class ExceptionCode : uint32_t {
  kFatalExit = 0x40000015,  // the program gave up by itself, as after an exception in C++
  kBreakpoint = 0x80000003,
  kAccessViolation = 0xC0000005,
  kInPageError = 0xC0000006,
  kIllegalInstruction = 0xC000001D,
  kFloatInvalidOperation = 0xC0000090,
  kIntegerDivideByZero = 0xC0000094,
};

struct Registers {
  uint64_t rax, rbx, rcx, rdx, rsi, rdi, rbp, rsp, r8, r9, r10, r11, r12, r13, r14, r15, rip;
};

struct ExceptionPointers {
  ExceptionCode code;
  uint64_t address;
  // Of an access violation: 0 for reading, 1 for writing, 8 for running code; and the address.
  uint32_t parameter_count;
  uint64_t parameters[2];
  Registers registers;
  const struct SystemException* system;  // what the operating system tells, for the minidump
};

// Sets what to call when a thread crashes. If that returns 0, the system ends the process.
using ExceptionFilter = int(const ExceptionPointers& exception);
void SetUnhandledExceptionFilter(ExceptionFilter* filter);

// The calls below are for the filter. They take no lock and no memory from the heap, as either may
// be what broke. One thread at a time.

struct LocalTime {
  int year, month, day, hour, minute, second;
};
LocalTime GetLocalTime();

uint32_t GetCurrentThreadId();
uint32_t GetCurrentProcessId();

using Handle = intptr_t;
inline constexpr Handle kInvalidHandle = -1;

// Makes an empty file to write to, in place of one that is there.
Handle CreateFileW(const PathChar* path);
bool WriteFile(Handle file, const void* bytes, size_t size);
bool FlushFileBuffers(Handle file);
void CloseHandle(Handle file);

// To the debugger that watches the process: here, to the standard error output.
void OutputDebugStringA(const char* text);

// The program file and the libraries that are loaded now, at most `count`; returns their number.
using Module = const struct LoadedModule*;
int K32EnumProcessModules(Module* modules, int count);
struct ModuleInfo {
  uint64_t start, size;
};
bool K32GetModuleInformation(Module module, ModuleInfo& info);
size_t GetModuleFileNameA(Module module, char* path, size_t size);

// The stretch of memory around an address in which every byte may be used in the same way. It may
// also be one without memory.
struct MemoryRegion {
  uint64_t start, end;
  bool readable;
};
bool VirtualQuery(uint64_t address, MemoryRegion& region);

// Copies memory that may not be there. Returns whether all of it was.
bool ReadProcessMemory(uint64_t address, void* bytes, size_t size);

// Writes what a debugger needs to show the crash: threads, modules, the exception, the stacks and
// the memory that the crashed thread's stack and registers point at. The other threads stand still
// from then on.
bool MiniDumpWriteDump(Handle file, const ExceptionPointers& exception);

}  // namespace kiv::host
