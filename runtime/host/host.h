#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>

// The calls of the operating system that the program makes by itself, under the names that Windows
// gives them. There, this folder only passes them on; here are functions that do the same.
//
// Everything down to MessageBoxA may be called while the process is crashing: it takes no lock and
// no memory.
namespace kiv::host {

#ifdef _WIN32
using PathChar = wchar_t;
#else
using PathChar = char;
#endif
inline constexpr size_t kMaxPath = sizeof(PathChar) == 1 ? 4096 : 260;

// Why a thread stopped, with the numbers that Windows gives the reasons.
enum class ExceptionCode : uint32_t {
  kAccessViolation = 0xC0000005,
  kInPageError = 0xC0000006,
  kIllegalInstruction = 0xC000001D,
  kFloatInvalidOperation = 0xC0000090,
  kIntegerDivideByZero = 0xC0000094,
  kStackOverflow = 0xC00000FD,
  kAbort = 0xC0000409,
  kBreakpoint = 0x80000003,
};

struct Registers {
  uint64_t rax, rbx, rcx, rdx, rsi, rdi, rbp, rsp, r8, r9, r10, r11, r12, r13, r14, r15, rip;
};

struct ExceptionPointers {
  ExceptionCode code;
  uint64_t address;
  int parameter_count;
  uint64_t parameters[2];  // of an access violation: 0 read, 1 write, 8 execute; the address
  Registers registers;
  const void* system;  // the operating system's own record
};

// Called when nothing else handles a crash. It answers 0: the system then ends the process.
using ExceptionFilter = int(const ExceptionPointers& exception);
void SetUnhandledExceptionFilter(ExceptionFilter* filter);

}  // namespace kiv::host
