#pragma once

#include <cstddef>

namespace guest {

enum class LogLevel { kInfo, kWarning, kError, kTrap, kFatal };

// Writes a line to the program's log.
[[gnu::format(printf, 1, 2)]] void Log(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void LogWarning(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void LogError(const char* format, ...);
// Says that a file is missing, once for each file.
void LogMissingFile(const char* path);
// For errors after which nothing can go on: ends the process.
[[noreturn, gnu::format(printf, 1, 2)]] void Fail(const char* format, ...);

// Where the lines go; to the standard error output until somebody sets it.
using LogSink = void(LogLevel level, const char* line);
void SetLogSink(LogSink* sink);

// Reports a broken invariant and goes on. The caller leaves out the access that would do harm.
[[gnu::cold]] void Trap(int type);
inline constexpr int kIndexTrap = 22;

// Reports an access outside a container and returns zeroed memory to use in place of the element.
[[gnu::cold]] void* TrapAccess(size_t size);

// For tests: how often Trap was called, and how often somebody tried to store a host pointer.
int TrapCount();
int HostPointerCount();

}  // namespace guest
