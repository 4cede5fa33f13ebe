#include "guest/log.h"

#include <algorithm>
#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <mutex>
#include <set>
#include <string>

#include "guest/memory.h"

namespace guest {
namespace {

void WriteToStandardError(LogLevel, const char* line) { std::fprintf(stderr, "%s\n", line); }

constinit std::atomic<LogSink*> sink{WriteToStandardError};
constinit std::atomic<int> trap_count{0}, host_pointer_count{0};

void Write(LogLevel level, const char* format, va_list arguments) {
  char line[2048];
  std::vsnprintf(line, sizeof line, format, arguments);
  sink.load()(level, line);
}

}  // namespace

void SetLogSink(LogSink* to) { sink = to ? to : WriteToStandardError; }

void Log(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  Write(LogLevel::kInfo, format, arguments);
  va_end(arguments);
}

void LogWarning(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  Write(LogLevel::kWarning, format, arguments);
  va_end(arguments);
}

void LogError(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  Write(LogLevel::kError, format, arguments);
  va_end(arguments);
}

void LogMissingFile(const char* path) {
  static std::mutex lock;
  static std::set<std::string, std::less<>> known;
  {
    std::scoped_lock guard(lock);
    if (!known.emplace(path).second) return;
  }
  LogWarning("%s is missing", path);
}

void Fail(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  Write(LogLevel::kFatal, format, arguments);
  std::abort();
}

void Trap(int type) {
  ++trap_count;
  char line[40];
  std::snprintf(line, sizeof line, "tw/td trap hit (type %d)", type);
  sink.load()(LogLevel::kTrap, line);
}

int TrapCount() { return trap_count; }
int HostPointerCount() { return host_pointer_count; }

void* TrapAccess(size_t size) {
  Trap(kIndexTrap);
  // Callers may hold several such elements at once, so each gets its own bytes for a while.
  static constinit std::atomic<uint32_t> next{0};
  constexpr uint32_t kRoom = kBlank.size() / 2;
  const uint32_t start = next.fetch_add((size + 15) & ~15u) % kRoom;
  return std::memset(ToHost(kBlank.start + start), 0, std::min<size_t>(size, kRoom));
}

Address RejectHostPointer(const void* pointer) {
  ++trap_count;
  ++host_pointer_count;
  LogError("host pointer %p has no guest address", pointer);
  return 0;
}

}  // namespace guest
